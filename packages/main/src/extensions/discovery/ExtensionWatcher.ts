import { existsSync } from 'node:fs';
import { basename, join } from 'node:path';
import type { FileSystemWatcher } from '@velkor-desktop/api';
import { EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';
import type { Uri } from '@velkor-desktop/core-api/uri';
import { createFilesMatcher, parseTsconfig } from 'get-tsconfig';
import { inject, injectable } from 'inversify';
import { FileSystemMonitoring } from '../../files/FileSystemMonitoring.ts';
import type { AnalyzedExtension } from '../AnalyzedExtension.ts';

/** A build writes many files, one soon after the other. */
const RELOAD_DELAY = 1000;

/** No build writes into these: tens of thousands of files, and some that change whenever an editor looks at them. */
const IGNORED_FOLDERS = ['node_modules', '.git'];

/** What a build makes. Any other file may be one that the extension writes itself, and would start it again and again. */
const BUILT_FILE = /([/\\]package\.json|\.([cm]?js|node|wasm|html|css|svg|png|md))$/;

/** Notices when an extension that the user is developing has been built anew. */
@injectable()
export class ExtensionWatcher {
  /** By extension, as are the timers. */
  readonly #watchers = new Map<string, { path: string; watcher: FileSystemWatcher }>();
  readonly #timers = new Map<string, NodeJS.Timeout>();
  readonly #onNeedToReloadExtension = new EventEmitter<AnalyzedExtension>();
  readonly onNeedToReloadExtension = this.#onNeedToReloadExtension.event;

  constructor(@inject(FileSystemMonitoring) private readonly fileSystemMonitoring: FileSystemMonitoring) {}

  monitor(extension: AnalyzedExtension): void {
    if (this.isWatched(extension)) return;
    // It was loaded from another folder before.
    this.untrack(extension.id);
    const isSource = this.getTsConfigFileMatcher(extension);
    const onChange = ({ fsPath }: Uri): void => {
      // What is written by hand changes nothing before it is built.
      if (BUILT_FILE.test(fsPath) && !isSource?.(fsPath)) this.reloadExtension(extension);
    };
    const watcher = this.fileSystemMonitoring.createFileSystemWatcher(extension.path, path =>
      IGNORED_FOLDERS.includes(basename(path)),
    );
    watcher.onDidCreate(onChange);
    watcher.onDidChange(onChange);
    watcher.onDidDelete(onChange);
    this.#watchers.set(extension.id, { path: extension.path, watcher });
  }

  /** Tells which files the extension's compiler project counts among its sources, if something is built of them. */
  protected getTsConfigFileMatcher({
    path,
    mainPath,
  }: AnalyzedExtension): ((file: string) => boolean) | undefined {
    const project = join(path, 'tsconfig.json');
    if (!existsSync(project)) return undefined;
    try {
      const matcher = createFilesMatcher({ path: project, config: parseTsconfig(project) });
      const isSource = (file: string): boolean => matcher(file) !== undefined;
      return mainPath && isSource(mainPath) ? undefined : isSource;
    } catch (error: unknown) {
      console.error(`Unable to read ${project}: every change of the folder reloads the extension`, error);
      return undefined;
    }
  }

  /** Asks for it, once no more changes follow. */
  reloadExtension(extension: AnalyzedExtension): void {
    clearTimeout(this.#timers.get(extension.id));
    const timer = setTimeout(() => {
      this.#timers.delete(extension.id);
      this.#onNeedToReloadExtension.fire(extension);
    }, RELOAD_DELAY);
    this.#timers.set(extension.id, timer);
  }

  isWatched({ id, path }: AnalyzedExtension): boolean {
    return this.#watchers.get(id)?.path === path;
  }

  untrack(extensionId: string): void {
    this.#watchers.get(extensionId)?.watcher.dispose();
    this.#watchers.delete(extensionId);
    clearTimeout(this.#timers.get(extensionId));
    this.#timers.delete(extensionId);
  }

  dispose(): void {
    for (const id of [...this.#watchers.keys()]) this.untrack(id);
  }
}
