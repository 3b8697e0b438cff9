import { existsSync } from 'node:fs';
import { readdir, rm } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';
import { inject, injectable } from 'inversify';
import { Directories } from '../../directories/Directories.ts';
import { FileSystemMonitoring } from '../../files/FileSystemMonitoring.ts';
import { unpackExtension } from './unpackExtension.ts';

const PACKAGE_ENDING = '.cdix';

/** A file that is being copied changes all the time. */
const SETTLING_TIME = 1000;

/** Unpacks the extension packages that the user puts into the folder for them. */
@injectable()
export class PackagedExtensions {
  readonly #timers = new Map<string, NodeJS.Timeout>();
  readonly #onDidUnpack = new EventEmitter<string>();
  /** Tells the folder of an extension whose package has come or changed. */
  readonly onDidUnpack = this.#onDidUnpack.event;

  constructor(
    @inject(Directories) private readonly directories: Directories,
    @inject(FileSystemMonitoring) private readonly fileSystemMonitoring: FileSystemMonitoring,
  ) {}

  /** Answers the folders of the extensions whose packages are there already, and looks out for more. */
  async start(): Promise<string[]> {
    const scanned = this.directories.getPluginsScanDirectory();
    const watcher = this.fileSystemMonitoring.createFileSystemWatcher(scanned);
    const onChange = ({ fsPath }: { fsPath: string }): void => {
      if (fsPath.endsWith(PACKAGE_ENDING) && dirname(fsPath) === scanned) this.#unpackSoon(fsPath);
    };
    watcher.onDidCreate(onChange);
    watcher.onDidChange(onChange);

    const entries = await readdir(scanned, { withFileTypes: true });
    const packages = entries.filter(entry => entry.isFile() && entry.name.endsWith(PACKAGE_ENDING));
    const folders = await Promise.all(packages.map(({ name }) => this.#unpack(join(scanned, name))));
    return folders.filter(folder => folder !== undefined);
  }

  #unpackSoon(packagePath: string): void {
    clearTimeout(this.#timers.get(packagePath));
    const timer = setTimeout(async () => {
      this.#timers.delete(packagePath);
      if (!existsSync(packagePath)) return;
      const folder = await this.#unpack(packagePath);
      if (folder) this.#onDidUnpack.fire(folder);
    }, SETTLING_TIME);
    this.#timers.set(packagePath, timer);
  }

  async #unpack(packagePath: string): Promise<string | undefined> {
    const folder = join(this.#unpackedFolder, basename(packagePath));
    try {
      await unpackExtension(packagePath, folder);
      return folder;
    } catch (error: unknown) {
      console.error(`Error while loadPackagedFile ${packagePath}`, error);
      return undefined;
    }
  }

  /** Deletes the package that a folder was unpacked from: it would bring the extension back at the next start. */
  async deletePackageOf(folder: string): Promise<void> {
    if (dirname(folder) !== this.#unpackedFolder) return;
    await rm(join(this.directories.getPluginsScanDirectory(), basename(folder)), { force: true });
  }

  get #unpackedFolder(): string {
    return join(dirname(this.directories.getPluginsScanDirectory()), 'unpacked');
  }

  dispose(): void {
    for (const timer of this.#timers.values()) clearTimeout(timer);
    this.#timers.clear();
    this.#onDidUnpack.dispose();
  }
}
