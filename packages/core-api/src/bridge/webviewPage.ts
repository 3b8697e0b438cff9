import { area } from './area.ts';
import { request } from './operation.ts';

/** What the page inside of a webview can ask, beside its own entry of the list: it names itself by its webview's id. */
export const webviewPage = area('webviewRegistry', {
  /** Hands the message's data to the extension. */
  postMessageToWebview: request<[id: string, message: { command: 'onmessage'; data: unknown }], void>(
    'post-message',
  ),
  /** Keeps what the page wants to have when it is loaded again. */
  updateWebviewState: request<[id: string, state: unknown], void>('update-state'),
});
