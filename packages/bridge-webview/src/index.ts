/*
 * Starts the bridge for the webview that the page's address names, and stops with an error without
 * one.
 */
import { openBridge } from '@velkor-desktop/shell/bridge/openBridge';
import { WebviewBridge } from './WebviewBridge.ts';

const id = new URLSearchParams(location.search).get('webviewId');
if (!id) throw new Error('The webviewId is not defined');
new WebviewBridge(openBridge(), id)
  .init()
  .catch((error: unknown) => console.error('Error while initializing the exposure', error));
