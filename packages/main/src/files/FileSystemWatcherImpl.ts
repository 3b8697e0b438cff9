import { type Stats, statSync } from 'node:fs';
import { dirname } from 'node:path';
import { EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';
import { Uri } from '@velkor-desktop/core-api/uri';
import { type FSWatcher, watch } from 'chokidar';

/** Watches a file, or a folder with all that is in it. Either may not exist yet, nor the folders above it. */
export class FileSystemWatcherImpl {
  readonly #path: string;
  readonly #isIgnored: (path: string) => boolean;
  #watcher: FSWatcher | undefined;
  /** Waits for the folder that the path is in. */
  #parentWatcher: FileSystemWatcherImpl | undefined;

  #isReady = false;
  readonly #onReady = new EventEmitter();
  /** From now on nothing is missed. */
  readonly onReady = this.#onReady.event;
  readonly #onDidCreate = new EventEmitter<Uri>();
  readonly onDidCreate = this.#onDidCreate.event;
  readonly #onDidChange = new EventEmitter<Uri>();
  readonly onDidChange = this.#onDidChange.event;
  readonly #onDidDelete = new EventEmitter<Uri>();
  /** Tells of files only. */
  readonly onDidDelete = this.#onDidDelete.event;
  readonly #onDidDispose = new EventEmitter();
  readonly onDidDispose = this.#onDidDispose.event;

  constructor(path: string, isIgnored: (path: string) => boolean = () => false) {
    this.#path = path;
    this.#isIgnored = isIgnored;
    const parent = dirname(path);
    if (isFolder(parent) || parent === path) {
      // Files' times are more exact than this one.
      this.#watch(Date.now() + 1);
    } else {
      this.#waitFor(parent);
    }
  }

  #waitFor(parent: string): void {
    const watcher = new FileSystemWatcherImpl(parent);
    this.#parentWatcher = watcher;
    const start = (): void => {
      if (this.#parentWatcher !== watcher || !isFolder(parent)) return;
      this.#parentWatcher = undefined;
      watcher.dispose();
      // What has appeared together with the folder is new too, also where a file system doesn't know when.
      this.#watch(Number.NEGATIVE_INFINITY);
    };
    watcher.onDidCreate(start);
    watcher.onReady(() => {
      this.#announceReady();
      // The folder may have appeared before the watcher was looking.
      start();
    });
  }

  /** Until it is ready, the watcher comes upon all that is there: what has changed since the given time is told of. */
  #watch(since: number): void {
    const find = (path: string, stats?: Stats): void => {
      if (this.#isReady || !stats || stats.birthtimeMs > since) this.#onDidCreate.fire(Uri.file(path));
      else if (stats.isFile() && stats.mtimeMs > since) this.#onDidChange.fire(Uri.file(path));
    };
    this.#watcher = watch(this.#path, { alwaysStat: true, ignored: this.#isIgnored })
      .on('ready', () => this.#announceReady())
      .on('add', find)
      .on('addDir', (path, stats) => {
        // The folder above is told of too when it was deleted and has come back.
        if (path.startsWith(this.#path)) find(path, stats);
      })
      .on('change', path => this.#onDidChange.fire(Uri.file(path)))
      .on('unlink', path => this.#onDidDelete.fire(Uri.file(path)))
      .on('error', error => console.error(`Unable to watch ${this.#path}`, error));
  }

  #announceReady(): void {
    if (this.#isReady) return;
    this.#isReady = true;
    this.#onReady.fire();
  }

  dispose(): void {
    this.#parentWatcher?.dispose();
    this.#parentWatcher = undefined;
    this.#watcher?.close().catch((error: unknown) => console.error('unable to close watcher', error));
    this.#watcher = undefined;
    for (const emitter of [this.#onReady, this.#onDidCreate, this.#onDidChange, this.#onDidDelete]) {
      emitter.dispose();
    }
    this.#onDidDispose.fire();
  }
}

function isFolder(path: string): boolean {
  return statSync(path, { throwIfNoEntry: false })?.isDirectory() ?? false;
}
