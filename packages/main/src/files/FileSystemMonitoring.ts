import { injectable } from 'inversify';
import { FileSystemWatcherImpl } from './FileSystemWatcherImpl.ts';

/** Makes the watchers of extensions and services, and ends those that nobody has ended. */
@injectable()
export class FileSystemMonitoring {
  readonly #watchers = new Set<FileSystemWatcherImpl>();

  /** Nothing is heard of the ignored files and folders, which cost nothing either. */
  createFileSystemWatcher(path: string, isIgnored?: (path: string) => boolean): FileSystemWatcherImpl {
    const watcher = new FileSystemWatcherImpl(path, isIgnored);
    this.#watchers.add(watcher);
    watcher.onDidDispose(() => this.#watchers.delete(watcher));
    return watcher;
  }

  async asyncDispose(): Promise<void> {
    for (const watcher of this.#watchers) watcher.dispose();
  }
}
