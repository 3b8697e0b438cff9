const lists = import.meta.glob('../**/*ListScreen.svelte');

/** Loads the code of the lists in the page's idle time, so that each is there at once when it is first opened. */
export async function preloadScreens(): Promise<void> {
  for (const load of Object.values(lists)) {
    await new Promise(resolve => requestIdleCallback(resolve));
    await load();
  }
}
