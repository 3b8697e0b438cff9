import type { Event } from '@velkor-desktop/core-api/events/EventEmitter';
import type { Uri } from '@velkor-desktop/core-api/uri';

export interface FileSystemWatcher {
  /** From now on nothing is missed. */
  readonly onReady: Event<void>;
  readonly onDidCreate: Event<Uri>;
  readonly onDidChange: Event<Uri>;
  /** Tells of files only. */
  readonly onDidDelete: Event<Uri>;
  dispose(): void;
}

/** Files on the user's machine. */
export interface FileSystemNamespace {
  /** Watches a file, or a folder with all that is in it; neither has to exist yet. */
  createFileSystemWatcher(path: string): FileSystemWatcher;
}
