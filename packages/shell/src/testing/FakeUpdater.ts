import { EventEmitter } from 'node:events';
import type { Updater, UpdaterEvents } from '../Updater.ts';

/** An updater that knows of one version, or of none. */
export class FakeUpdater extends EventEmitter<UpdaterEvents> implements Updater {
  autoDownload = true;
  disableDifferentialDownload = false;
  /** The version that a check finds. */
  version: string | undefined;

  setFeedURL(): void {}

  async checkForUpdates() {
    return this.version === undefined ? null : { updateInfo: { version: this.version } };
  }

  async downloadUpdate(): Promise<unknown> {
    return [];
  }

  quitAndInstall(): void {}
}
