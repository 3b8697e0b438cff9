import { NavigationPage } from '@velkor-desktop/core-api';
import {
  API_SENDER_CHANNEL,
  PAGE_CLOSING_CHANNEL,
  PAGE_OPENED_CHANNEL,
} from '@velkor-desktop/core-api/api-sender';
import type { BridgeEvents } from '@velkor-desktop/core-api/bridge/bridgeEvents';
import { unwrap } from '@velkor-desktop/core-api/bridge/envelope';
import { troubleshooting } from '@velkor-desktop/core-api/bridge/troubleshooting';
import { CONSOLE_CHANNEL, CONSOLE_LEVELS } from '@velkor-desktop/core-api/console-log-entry';
import type { BridgeHost } from '@velkor-desktop/shell/bridge/BridgeHost';
import { buildApiSender } from './buildApiSender.ts';
import { ConsoleCapture } from './ConsoleCapture.ts';
import { createPageFunctions } from './createPageFunctions.ts';
import { FileDialogs } from './FileDialogs.ts';

/** The variation selector keeps the arrow a plain sign, not a coloured one. */
const MAIN_PROCESS_MARK = 'main ↪\uFE0F';

/** Messages of the main window that the page hears as events, with their one value. */
const FORWARDED: Record<string, keyof BridgeEvents> = {
  'context-menu:visible': 'context-menu:visible',
  'dev-tools:open-extension': 'dev-tools:open-extension',
  'dev-tools:open-webview': 'dev-tools:open-webview',
  'velkor-desktop-protocol:install-extension': 'install-extension:from-id',
};

/** Gives the page its functions and its event bus. Runs once per page load, before the page's own scripts. */
export function initExposure(host: BridgeHost): void {
  const capture = new ConsoleCapture(host, console);
  const dialogs = new FileDialogs(host);
  const events = buildApiSender();
  // Before anything that the page itself can ask for.
  host.send(PAGE_OPENED_CHANNEL);

  host.on(API_SENDER_CHANNEL, (name, data) => events.send(String(name), data));
  host.on(CONSOLE_CHANNEL, (level, values) => printMainProcessLine(String(level), values));
  for (const [channel, event] of Object.entries(FORWARDED)) {
    host.on(channel, value => events.send(event, value));
  }
  host.on('velkor-desktop-protocol:open-experimental-features', () => {
    events.send('navigate', { page: NavigationPage.EXPERIMENTAL_FEATURES });
  });

  host.on(PAGE_CLOSING_CHANNEL, () => {
    // The shell's own event comes too late, or never: what the page sends then isn't heard any more.
    dispatchEvent(new Event('beforeunload'));
    host.send(PAGE_CLOSING_CHANNEL);
  });

  host.publish({
    events,
    ...createPageFunctions(host, {
      openDialog: (options?: object) => dialogs.ask('openDialog', options),
      saveDialog: (options?: object) => dialogs.ask('saveDialog', options),
      getDevtoolsConsoleLogs: async () => capture.entries,
      troubleshootingSaveLogs: async () =>
        unwrap(await host.invoke(troubleshooting.channel('troubleshootingSaveLogs'), capture.entries)),
    }),
  });
}

function printMainProcessLine(level: string, values: unknown): void {
  const line = [MAIN_PROCESS_MARK, ...(Array.isArray(values) ? values : [values])];
  const method = CONSOLE_LEVELS.find(known => known === level);
  if (method) console[method](...line);
}
