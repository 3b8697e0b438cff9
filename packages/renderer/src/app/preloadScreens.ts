const lists = import.meta.glob(['../**/*ListScreen.svelte', '../tasks/TaskPanelContent.svelte']);

/** Loads the code of the lists and of the task manager in the page's idle time, so that each opens at once. */
export async function preloadScreens(): Promise<void> {
  for (const load of Object.values(lists)) {
    await new Promise(resolve => requestIdleCallback(resolve));
    await load();
  }
}
