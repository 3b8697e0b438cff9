/*
 * Tells the main process when a view's developer tools open, and on `cleanup` asks it to clear up
 * if they ever did. Failures are logged and do not reach the caller.
 */
import type { EmbeddedViewElement } from './EmbeddedViewElement.ts';

/** Lets the main process close a view's developer tools together with the view. */
export class WebviewDevToolsTracker {
  readonly #pageId: number;
  #isOpened = false;

  constructor(view: EmbeddedViewElement) {
    // Needs a view that is ready, as it has no such operation before.
    this.#pageId = view.getWebContentsId();
    view.addEventListener('devtools-opened', () => {
      this.#isOpened = true;
      window
        .registerWebviewDevTools(this.#pageId)
        .catch((error: unknown) =>
          console.error('Failed to track webview process after DevTools opened:', error),
        );
    });
  }

  cleanup(): void {
    if (!this.#isOpened) return;
    window
      .cleanupWebviewDevTools(this.#pageId)
      .catch((error: unknown) => console.error('Failed to cleanup webview:', error));
  }
}
