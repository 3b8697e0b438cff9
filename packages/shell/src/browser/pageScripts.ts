// Packages without a page of their own compile these functions too, when they import the shell.
/// <reference lib="dom" />
import { readFileSync } from 'node:fs';
import { LINK_EVENT } from '../bridge/bridgeConnection.ts';
import { embedViews } from '../bridge/embedViews.ts';
import { linkWorlds } from '../bridge/linkWorlds.ts';
import { publishInPage } from '../bridge/publishInPage.ts';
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
})();`;

export interface BridgeScriptOptions {
  /** The file of the application's bridge script. */
  file: string | undefined;
  /** An embedded view is a frame of the window's page, which is none itself. */
  isView: boolean;
  showsViews: boolean;
  isFlatpak: boolean;
}

/** In the bridge's context: what the shell watches, then the application's own bridge script. Frames inside have none. */
export function bridgeScript({ file, isView, ...connection }: BridgeScriptOptions): string {
  const isPage = isView ? 'parent !== window && parent === top' : 'top === window';
  return `if (${isPage}) {
    globalThis.velkorBridge = { tell, shortcuts: [], ...${JSON.stringify(connection)} };
    (${watchPage})(velkorBridge);
    ${file ? readFileSync(file, 'utf-8') : ''}
  }`;
}
