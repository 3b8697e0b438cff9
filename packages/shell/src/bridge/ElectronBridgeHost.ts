import type { contextBridge, ipcRenderer } from 'electron';
import type { BridgeHost } from './BridgeHost.ts';
import { publishInPage } from './publishInPage.ts';
import { reportOutcomes } from './reportOutcomes.ts';
import { watchPageConsole } from './watchPageConsole.ts';

export interface ElectronPageModules {
  contextBridge: Pick<typeof contextBridge, 'executeInMainWorld'>;
  ipcRenderer: Pick<typeof ipcRenderer, 'invoke' | 'send' | 'on'>;
}

export class ElectronBridgeHost implements BridgeHost {
  readonly isFlatpak = Boolean(process.env.FLATPAK_ID);

  readonly #electron: ElectronPageModules;

  constructor(electron: ElectronPageModules) {
    this.#electron = electron;
  }

  publish(entries: Record<string, unknown>): void {
    this.#runInPage(publishInPage, reportOutcomes(entries));
  }

  invoke(channel: string, ...args: unknown[]): Promise<unknown> {
    return this.#electron.ipcRenderer.invoke(channel, ...args);
  }

  send(channel: string, ...args: unknown[]): void {
    this.#electron.ipcRenderer.send(channel, ...args);
  }

  on(channel: string, listener: (...args: unknown[]) => void): void {
    this.#electron.ipcRenderer.on(channel, (_event, ...args) => listener(...args));
  }

  onPageConsole(listener: Parameters<BridgeHost['onPageConsole']>[0]): void {
    this.#runInPage(watchPageConsole, listener);
  }

  #runInPage(func: (argument: never) => void, argument: unknown): void {
    this.#electron.contextBridge.executeInMainWorld({ func, args: [argument] });
  }
}
