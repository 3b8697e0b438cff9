import { EventEmitter } from 'node:events';
import { PageMessageTable } from '../../PageMessageTable.ts';
import { FakePage } from '../FakePage.ts';

/**
 * Stands for Electron's ways between the main process and one page. What either sends is copied, and arrives in order, but
 * replies to `invoke` have a way of their own, on which they overtake it.
 */
export class ElectronPipes {
  readonly page = new FakePage();
  readonly ipcMain = new PageMessageTable();

  readonly ipcRenderer = Object.assign(new EventEmitter(), {
    send: (channel: string, ...args: unknown[]): void => {
      const copies = structuredClone(args);
      setImmediate(() => this.ipcMain.send(this.page, channel, ...copies));
    },
    invoke: (channel: string, ...args: unknown[]) => this.ipcMain.invoke(this.page, channel, ...args),
  });

  constructor() {
    this.page.send = (channel, ...args) => {
      const copies = structuredClone(args);
      setImmediate(() => this.ipcRenderer.emit(channel, {}, ...copies));
    };
  }
}
