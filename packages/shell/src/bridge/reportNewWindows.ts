/** With this event the page tells its watcher which address it wants in a new window; it is cancelled when that has heard. */
export const NEW_WINDOW_EVENT = 'velkor-new-window';

/**
 * Makes `window.open` tell of the address instead of opening a window of the browser. Runs in the page's own script context,
 * from its text: it uses nothing from outside.
 */
export function reportNewWindows(eventName: string): void {
  const open = window.open.bind(window);
  window.open = (url = '', ...options) => {
    const { href } = new URL(url, document.baseURI);
    const isHeard = !dispatchEvent(new CustomEvent(eventName, { detail: href, cancelable: true }));
    return isHeard ? null : open(url, ...options);
  };
}
