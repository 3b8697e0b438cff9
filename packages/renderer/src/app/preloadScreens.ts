const screens = import.meta.glob([
  '../**/*ListScreen.svelte',
  '../prompts/*Content.svelte',
  // Questions come at once.
  '!../prompts/MessageBoxContent.svelte',
  '../markdown/MarkdownContent.svelte',
  '../tasks/TaskPanelContent.svelte',
]);

/** Loads code in the page's idle time, so that what is opened at a key or a click is there at once. */
export async function preloadScreens(): Promise<void> {
  for (const load of Object.values(screens)) {
    await new Promise(resolve => requestIdleCallback(resolve));
    await load();
  }
}
