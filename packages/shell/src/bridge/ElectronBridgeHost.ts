/*
 * Carries the bridge over Electron's IPC. Messages and requests leave on two fixed channels that
 * name the real channel among their values, while a reply comes on a channel made for that one
 * request. Functions for the page run there through `executeInMainWorld`.
 */
import type { contextBridge, ipcRenderer } from 'electron';
import type { BridgeHost } from './BridgeHost.ts';
import { MESSAGE_CHANNEL, REQUEST_CHANNEL } from './electronChannels.ts';
import { publishInPage } from './publishInPage.ts';
import { reportOutcomes } from './reportOutcomes.ts';
import { watchPageConsole } from './watchPageConsole.ts';

export interface ElectronPageModules {
  contextBridge: Pick<typeof contextBridge, 'executeInMainWorld'>;
  ipcRenderer: Pick<typeof ipcRenderer, 'send' | 'on' | 'once'>;
}

export class ElectronBridgeHost implements BridgeHost {
  /**
   * A missing or empty variable gives false.
   */
  readonly isFlatpak = Boolean(process.env.FLATPAK_ID);

  readonly #electron: ElectronPageModules;
  #lastRequest = 0;

  constructor(electron: ElectronPageModules) {
    this.#electron = electron;
  }

  publish(entries: Record<string, unknown>): void {
    this.#runInPage(publishInPage, reportOutcomes(entries));
  }

  invoke(channel: string, ...args: unknown[]): Promise<unknown> {
    // The next document counts from the start again, and must not get this one's replies.
    const replyChannel = `reply-${performance.timeOrigin}-${++this.#lastRequest}`;
    return new Promise((resolve, reject) => {
      // Listens before sending, so the reply can't be missed; `once` removes the listener after
      // it.
      this.#electron.ipcRenderer.once(replyChannel, (_event, kind, value) => {
        // Any kind other than 'result' rejects.
        if (kind === 'result') resolve(value);
        else reject(value);
      });
      this.#electron.ipcRenderer.send(REQUEST_CHANNEL, replyChannel, channel, ...args);
    });
  }

  send(channel: string, ...args: unknown[]): void {
    this.#electron.ipcRenderer.send(MESSAGE_CHANNEL, channel, ...args);
  }

  on(channel: string, listener: (...args: unknown[]) => void): void {
    // Drops Electron's event, so listeners get just the values that were sent.
    this.#electron.ipcRenderer.on(channel, (_event, ...args) => listener(...args));
  }

  onPageConsole(listener: Parameters<BridgeHost['onPageConsole']>[0]): void {
    this.#runInPage(watchPageConsole, listener);
  }

  /**
   * The parameter type `never` lets functions with different argument types be passed.
   */
  #runInPage(func: (argument: never) => void, argument: unknown): void {
    // `func` runs in the page's context and must not rely on variables of this module; what it
    // needs comes as its argument.
    this.#electron.contextBridge.executeInMainWorld({ func, args: [argument] });
  }
}
