// Packages without a page of their own compile these functions too, when they import the shell.
/// <reference lib="dom" />
import { readFileSync } from 'node:fs';
import { LINK_EVENT } from '../bridge/bridgeConnection.ts';
import { embedViews } from '../bridge/embedViews.ts';
import { linkWorlds } from '../bridge/linkWorlds.ts';
import { publishInPage } from '../bridge/publishInPage.ts';
import { NEW_WINDOW_EVENT, reportNewWindows } from '../bridge/reportNewWindows.ts';
import { watchPageConsole } from '../bridge/watchPageConsole.ts';
import { watchPage } from './watchPage.ts';

/** In the page's own script context: waits for the bridge, and then does what it asks. */
export const pageScript = `(() => {
  const actions = {
    publishInPage: ${publishInPage},
    watchPageConsole: ${watchPageConsole},
    embedViews: ${embedViews},
  };
  const link = ${linkWorlds};
  document.addEventListener('${LINK_EVENT}', ({ relatedTarget }) => {
    const names = { incoming: 'page', outgoing: 'bridge' };
    link(relatedTarget, names, (action, ...args) => actions[action](...args));
  }, { once: true });
  (${reportNewWindows})('${NEW_WINDOW_EVENT}');
})();`;

export interface BridgeScriptOptions {
  /** The file of the application's bridge script. */
  file: string | undefined;
  /** The origin of the window's page, or undefined for an embedded view: that is a frame of the window's page. */
  origin: string | undefined;
  showsViews: boolean;
  isFlatpak: boolean;
  isMac: boolean;
}

/** In the bridge's context: what the shell watches, then the application's own bridge script. Frames inside have none, and no other address that the window may come to show. */
export function bridgeScript({ file, origin, isMac, ...connection }: BridgeScriptOptions): string {
  const isPage = origin
    ? `top === window && location.origin === '${origin}'`
    : 'parent !== window && parent === top';
  return `if (${isPage}) {
    globalThis.velkorBridge = { tell, shortcuts: [], ...${JSON.stringify(connection)} };
    (${watchPage})(velkorBridge, '${NEW_WINDOW_EVENT}', ${isMac});
    ${file ? readFileSync(file, 'utf-8') : ''}
  }`;
}
