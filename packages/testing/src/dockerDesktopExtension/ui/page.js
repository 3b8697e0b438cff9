/**
 * Connects elements of the page with one call each to the Docker Desktop client, and writes the
 * result or the failure into `output`.
 */
const { docker, extension, desktopUI } = globalThis.ddClient;
const { palette } = globalThis.__ddMuiV6Themes.dark;
document.body.style.background = palette.docker.grey[100];
const output = document.getElementById('output');

/**
 * Each key is also the id of the element that starts the action. All are async, so even a
 * synchronous throw reaches the `catch` below.
 */
const actions = {
  backend: async () => JSON.stringify(await extension.vm.service.get('/greet?name=Acme')),
  host: async () => (await extension.host.cli.exec('acme-greet', ['"dear user"'])).stdout,
  containers: async () => {
    const containers = await docker.cli.exec('ps', ['--format', '"{{json .}}"']);
    return containers
      .parseJsonLines()
      .map(({ Names }) => Names)
      .join(' ');
  },
  toast: async () => desktopUI.toast.error(new Error('Not saved')) ?? 'Shown',
};

for (const [id, act] of Object.entries(actions)) {
  document.getElementById(id).addEventListener('click', async () => {
    output.textContent = '';
    output.textContent = await act().catch(error => `Failed: ${error}`);
  });
}
