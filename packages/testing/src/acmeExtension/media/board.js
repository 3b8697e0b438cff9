/**
 * Restores the note from the webview's saved state, saves it on each edit, and trades greetings
 * for answers with the extension.
 */
const api = acquireVelkorDesktopApi();
const note = document.getElementById('note');
note.value = api.getState().note ?? '';
note.addEventListener('input', () => api.setState({ note: note.value }));
document
  .getElementById('greet')
  .addEventListener('click', () => api.postMessage({ greeting: note.value || 'hello' }));
addEventListener('message', ({ data }) => {
  document.getElementById('answer').textContent = data.answer;
});
