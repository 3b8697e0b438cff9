export interface WebviewEvents {
  'webview-create': [id: string];
  'webview-delete': [id: string];
  /** A webview has another icon. */
  'webview-update': [];
  'webview-panel-update:title': [{ id: string; title: string }];
  'webview-update:html': [{ id: string; html: string }];
  'webview-update:options': [{ id: string; options: unknown }];
  /** An extension's message for its page. */
  'webview-post-message': [{ id: string; message: unknown }];
}
