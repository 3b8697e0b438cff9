/**
 * Opens a URL externally; a failure is logged, not thrown.
 */
export async function openInBrowser(url: string, failure = `Error opening URL ${url}`): Promise<void> {
  try {
    await window.openExternal(url);
  } catch (error: unknown) {
    console.error(failure, error);
  }
}
