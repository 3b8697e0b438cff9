/*
 * Joins bundled, command-line, installed and development extensions into one list, and afterwards
 * reports single ones that are added while the application runs. `init` must come before
 * `findExtensions`: it creates the folders that are read there and subscribes to the events of
 * later arrivals. An extension that has the id of a bundled one can be marked with `overrides`,
 * and that mark is what removes the bundled one from the list.
 */
import { existsSync } from 'node:fs';
import { mkdir, readdir } from 'node:fs/promises';
import { join } from 'node:path';
import { EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';
import { inject, injectable } from 'inversify';
import { Directories } from '../../directories/Directories.ts';
import type { AnalyzedExtension } from '../AnalyzedExtension.ts';
import { ExtensionAnalyzer } from '../ExtensionAnalyzer.ts';
import { endInterruptedInstallations, removeInstallation } from '../installation/InstallationFolder.ts';
import { BundledExtensionsScanner } from './BundledExtensionsScanner.ts';
import { ExtensionDevelopmentFolders } from './ExtensionDevelopmentFolders.ts';
import { ExternalExtensionFoldersScanner } from './ExternalExtensionFoldersScanner.ts';
import { PackagedExtensions } from './PackagedExtensions.ts';

/** Gathers the extensions of all places that they can come from. */
@injectable()
export class ExtensionDiscovery {
  readonly #onDidFindExtension = new EventEmitter<AnalyzedExtension>();
  /** An extension has come that can be loaded. */
  readonly onDidFindExtension = this.#onDidFindExtension.event;

  constructor(
    @inject(ExtensionAnalyzer) private readonly extensionAnalyzer: ExtensionAnalyzer,
    @inject(Directories) private readonly directories: Directories,
    @inject(BundledExtensionsScanner) private readonly bundledExtensions: BundledExtensionsScanner,
    @inject(ExternalExtensionFoldersScanner)
    private readonly externalExtensions: ExternalExtensionFoldersScanner,
    @inject(ExtensionDevelopmentFolders) private readonly developmentFolders: ExtensionDevelopmentFolders,
    @inject(PackagedExtensions) private readonly packagedExtensions: PackagedExtensions,
  ) {}

  /** From now on tells of packages and development folders that are added. */
  async init(): Promise<void> {
    this.developmentFolders.onNeedToLoadExtension(extension => this.#onDidFindExtension.fire(extension));
    // The event brings just a folder, so the package has to be analyzed and marked here before it
    // is passed on, while development folders come analyzed already.
    this.packagedExtensions.onDidUnpack(async folder => {
      const [extension] = await this.extensionAnalyzer.analyzeExtensions([
        { extensionPath: folder, removable: true },
      ]);
      if (!extension || extension.error) return;
      this.markIfOverriding(extension);
      this.#onDidFindExtension.fire(extension);
    });
    // `readdir` fails on a missing folder, as at the first start. With `recursive`, a folder that
    // exists is no error.
    await mkdir(this.directories.getPluginsDirectory(), { recursive: true });
    await mkdir(this.directories.getPluginsScanDirectory(), { recursive: true });
  }

  /** Those that can be loaded, without the bundled ones that another replaces. */
  async findExtensions(): Promise<AnalyzedExtension[]> {
    const [installed, inDevelopment] = await Promise.all([
      this.#findInstalled(),
      this.extensionAnalyzer.analyzeExtensions(
        this.developmentFolders
          .getDevelopmentFolders()
          .filter(({ path }) => existsSync(path))
          .map(({ path }) => ({ extensionPath: path, removable: false, devMode: true })),
      ),
    ]);
    const external = this.externalExtensions.all();
    // Has to run before `overridden` is built, which reads the marks that are set here.
    this.markOverridingExtensions([...external, ...installed]);

    const found = [...external, ...installed, ...inDevelopment];
    // If `acme.tools` is both bundled and installed, the installed one carries `overrides.id`
    // `acme.tools` and the bundled one is left out. Extensions that replace nothing add
    // `undefined`, which equals no id.
    const overridden = new Set(found.map(({ overrides }) => overrides?.id));
    const bundled = this.bundledExtensions.all().filter(({ id }) => !overridden.has(id));
    const all = [...bundled, ...found];
    for (const { path, error } of all) {
      if (error) console.error(`Error while analyzing extension ${path}`, error);
    }
    // Broken extensions have been logged above and go no further, so one of them doesn't keep the
    // others from loading.
    return all.filter(({ error }) => !error);
  }

  async #findInstalled(): Promise<AnalyzedExtension[]> {
    const plugins = this.directories.getPluginsDirectory();
    // Awaited before the listing, so that the folder is read in the state that this leaves behind.
    await endInterruptedInstallations(plugins);
    const entries = await readdir(plugins, { withFileTypes: true });
    // Links count too, so an extension may lie elsewhere and be linked into the folder.
    const folders = entries.filter(entry => entry.isDirectory() || entry.isSymbolicLink());
    // `start` unpacks the packages that are there and also begins to watch for more; those come
    // through `onDidUnpack` instead of this list.
    return this.extensionAnalyzer.analyzeExtensions(
      [...folders.map(({ name }) => join(plugins, name)), ...(await this.packagedExtensions.start())].map(
        extensionPath => ({ extensionPath, removable: true }),
      ),
    );
  }

  findBundledExtension(id: string): AnalyzedExtension | undefined {
    // A bundled extension that is broken counts as absent, so nothing is marked as overriding it.
    return this.bundledExtensions.all().find(extension => extension.id === id && !extension.error);
  }

  markIfOverriding(extension: AnalyzedExtension): void {
    // Bundled extensions, and those that can't be removed, such as development folders, are left
    // unmarked.
    if (!extension.bundled && extension.removable) this.markOverridingExtensions([extension]);
  }

  /** Notes which of these take the place of a bundled extension. */
  markOverridingExtensions(extensions: AnalyzedExtension[]): void {
    for (const extension of extensions) {
      const { id, path, error } = extension;
      // A broken extension must not push out a bundled one that works, so it gets no mark.
      const bundled = error ? undefined : this.findBundledExtension(id);
      if (!bundled) continue;
      // Changes the object that was passed in; callers read the mark from there.
      extension.overrides = { id, version: bundled.manifest.version };
      console.log(`Extension ${id} from ${path} is overriding the bundled extension ${id}`);
    }
  }

  async deleteExtension({ folder, path }: AnalyzedExtension): Promise<void> {
    // `extensionPath` is the folder as it was handed to the analyzer, `path` the one it reports.
    // The second decides whether a package belongs to the extension, and that is deleted too.
    await removeInstallation(folder.extensionPath);
    await this.packagedExtensions.deletePackageOf(path);
  }

  dispose(): void {
    this.packagedExtensions.dispose();
    this.#onDidFindExtension.dispose();
  }
}
