/** Each webview has a host name of its own below this one, which every browser takes for the machine itself. */
export const WEBVIEW_HOST = 'webview.localhost';
