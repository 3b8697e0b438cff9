import type { WebviewInfo } from '../webview-info.ts';
import { area } from './area.ts';
import { request } from './operation.ts';

export const webviews = area('webview', {
  listWebviews: request<[], WebviewInfo[]>('webviewRegistry:listWebviews'),
  /** Tells the extensions which webview the user sees; an empty id for none. */
  makeDefaultWebviewVisible: request<[id: string], void>('webviewRegistry:makeDefaultWebviewVisible'),
  /** The port of the server from which webviews get their extension's files. */
  getWebviewRegistryHttpPort: request<[], number>('get-registry-http-port'),
  /** The file address of the script that runs before a webview's page. */
  getWebviewPreloadPath: request<[], string>('get-preload-script'),
  /** The open developer tools of an embedded view are to be closed together with it. */
  registerWebviewDevTools: request<[webContentsId: number], void>('webview:devtools:register'),
  cleanupWebviewDevTools: request<[webContentsId: number], void>('webview:devtools:cleanup'),
});
