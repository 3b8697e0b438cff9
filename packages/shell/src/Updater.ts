/*
 * Declares checking, downloading and installing as separate calls, with events that carry a
 * version, the downloaded file, the progress or an error.
 */
import type { Notices } from './Notices.ts';

export type UpdaterEvents = {
  'update-available': [info: { version: string }];
  'update-not-available': [info: { version: string }];
  'update-downloaded': [info: { version: string; downloadedFile: string }];
  'download-progress': [progress: { percent: number }];
  error: [error: Error];
};

/** Finds, downloads and installs newer versions of the application. */
export interface Updater extends Notices<UpdaterEvents> {
  autoDownload: boolean;
  disableDifferentialDownload: boolean;
  setFeedURL(feed: { provider: 'generic'; url: string }): void;
  /**
   * The answer can be null, so a caller must test it before reading `updateInfo`.
   */
  checkForUpdates(): Promise<{ updateInfo: { version: string } } | null>;
  downloadUpdate(): Promise<unknown>;
  quitAndInstall(): void;
}
