/** An element `webview`, as the shell gives it its operations once the view is ready. */
export interface EmbeddedViewElement extends HTMLElement {
  /** Sends to the bridge script of the view. */
  send(channel: string, ...args: unknown[]): void;
  openDevTools(): void;
  /** By which the main process knows the view's page. */
  getWebContentsId(): number;
}

export function isEmbeddedView(element: Element): element is EmbeddedViewElement {
  return 'send' in element && 'openDevTools' in element && 'getWebContentsId' in element;
}
