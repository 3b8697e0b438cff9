/*
 * Watches no disk: a test calls a method, and the matching event fires with a file Uri where there
 * is one. The constructor only stores the path.
 */
import type { FileSystemWatcher } from '@velkor-desktop/api';
import { EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';
import { Uri } from '@velkor-desktop/core-api/uri';

/** Tells the extension what a test says has happened to the files. */
export class FakeFileSystemWatcher implements FileSystemWatcher {
  readonly #ready = new EventEmitter();
  readonly onReady = this.#ready.event;
  readonly #created = new EventEmitter<Uri>();
  readonly onDidCreate = this.#created.event;
  readonly #changed = new EventEmitter<Uri>();
  readonly onDidChange = this.#changed.event;
  readonly #deleted = new EventEmitter<Uri>();
  readonly onDidDelete = this.#deleted.event;

  constructor(readonly path: string) {}

  ready(): void {
    this.#ready.fire();
  }

  /**
   * Without an argument the event is about the watched path itself; for a file inside a watched
   * folder the test passes that file's path.
   */
  create(path = this.path): void {
    this.#created.fire(Uri.file(path));
  }

  change(path = this.path): void {
    this.#changed.fire(Uri.file(path));
  }

  delete(path = this.path): void {
    this.#deleted.fire(Uri.file(path));
  }

  dispose(): void {
    // All four emitters belong to this watcher, so they end with it.
    for (const emitter of [this.#ready, this.#created, this.#changed, this.#deleted]) emitter.dispose();
  }
}
