/*
 * Holds the list of development folders in memory and keeps it in step with the configuration.
 * Changes come from two sides: through the add and remove methods, which store the list, or from
 * the configuration, which `refreshFolders` reads back. Listeners hear of a new list in both
 * cases, but a request to load an extension comes just from adding a folder here. `init` has to
 * run first, as it registers the setting and reads the stored folders.
 */
import { isDeepStrictEqual } from 'node:util';
import { ExtensionDevelopmentFolderInfoSettings } from '@velkor-desktop/core-api';
import { type ApiSender, ApiSenderType } from '@velkor-desktop/core-api/api-sender';
import { IConfigurationRegistry } from '@velkor-desktop/core-api/configuration';
import { EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';
import type { ExtensionDevelopmentFolderInfo } from '@velkor-desktop/core-api/extension-development-folder-info';
import { inject, injectable } from 'inversify';
import type { AnalyzedExtension } from '../AnalyzedExtension.ts';
import { ExtensionAnalyzer } from '../ExtensionAnalyzer.ts';
import { extensionsNode } from '../extensionsNode.ts';
import { readTextList } from '../readTextList.ts';

const { SectionName, DevelopmentExtensionsFolders } = ExtensionDevelopmentFolderInfoSettings;
/**
 * The full key of the setting, as change events name it; reading and updating go through the
 * section and use the short name.
 */
const KEY = `${SectionName}.${DevelopmentExtensionsFolders}`;

/** Keeps the folders of the extensions that the user is developing. */
@injectable()
export class ExtensionDevelopmentFolders {
  #folders: string[] = [];
  /** Extensions that were loaded from elsewhere. */
  readonly #externalExtensionIds = new Set<string>();

  readonly #onDidUpdateDevelopmentFolders = new EventEmitter<ExtensionDevelopmentFolderInfo[]>();
  readonly onDidUpdateDevelopmentFolders = this.#onDidUpdateDevelopmentFolders.event;
  readonly #onNeedToLoadExtension = new EventEmitter<AnalyzedExtension>();
  /** A folder was added. */
  readonly onNeedToLoadExtension = this.#onNeedToLoadExtension.event;

  constructor(
    @inject(IConfigurationRegistry) private readonly configurationRegistry: IConfigurationRegistry,
    @inject(ExtensionAnalyzer) private readonly extensionAnalyzer: ExtensionAnalyzer,
    @inject(ApiSenderType) private readonly apiSender: ApiSender,
  ) {}

  init(): void {
    this.configurationRegistry.registerConfigurations([
      extensionsNode({
        [KEY]: {
          description: 'List of extension folders to monitor',
          type: 'array',
          default: [],
          hidden: true,
        },
      }),
    ]);
    this.configurationRegistry.onDidChangeConfiguration(({ key }) => {
      if (key === KEY) this.refreshFolders();
    });
    // Folders stored in an earlier run don't come as a change, so they are read once here.
    this.refreshFolders();
  }

  refreshFolders(): void {
    const settings = this.configurationRegistry.getConfiguration(SectionName);
    const stored = readTextList(settings, DevelopmentExtensionsFolders);
    // Also stops the echo of the class's own writes: `#saveToConfiguration` sets `#folders` before
    // it updates the configuration, so a change event for that update finds equal lists and
    // nothing is fired twice.
    if (isDeepStrictEqual(stored, this.#folders)) return;
    this.#folders = stored;
    this.#onDidUpdateDevelopmentFolders.fire(this.getDevelopmentFolders());
  }

  getDevelopmentFolders(): ExtensionDevelopmentFolderInfo[] {
    return this.#folders.map(path => ({ path }));
  }

  /** Fails when there is nothing in the folder that could run. */
  async addDevelopmentFolder(path: string): Promise<void> {
    // The analysis comes first because the list holds `extension.path`, which is what the check
    // for duplicates has to compare, not the path as it was given.
    const extension = await this.extensionAnalyzer.analyzeExtension({
      extensionPath: path,
      removable: false,
      devMode: true,
    });
    if (this.#folders.includes(extension.path)) {
      throw new Error(`Path ${path} already exist in the list`);
    }
    this.#check(extension);
    // Stored before the event is fired, so whoever loads the extension already finds its folder in
    // the list. If storing fails, nothing is loaded.
    await this.#saveToConfiguration([...this.#folders, extension.path]);
    this.#onNeedToLoadExtension.fire(extension);
  }

  /**
   * Throws at the first rule that is broken. The analyzer's own error goes first, as it tells more
   * than what would follow from it.
   */
  #check({ id, error, manifest, isBuilt }: AnalyzedExtension): void {
    if (error) throw new Error(error);
    if (!manifest.engines?.['velkor-desktop']) {
      throw new Error(
        `Extension with id ${id} is not compatible with Velkor Desktop. It requires 'velkor-desktop' engine.`,
      );
    }
    if (!isBuilt) {
      throw new Error(
        `Extension with id ${id} is not ready. The main file ${manifest.main} referenced by the package.json file does not exist. Maybe Extension is not built / in watch mode ?`,
      );
    }
    if (this.#externalExtensionIds.has(id)) {
      throw new Error(
        `Extension with id ${id} is already loaded globally. It cannot be added as a development folder.`,
      );
    }
  }

  /** The extension itself goes on running. */
  async removeDevelopmentFolder(path: string): Promise<void> {
    // Compares the text exactly, so the path must be written as `getDevelopmentFolders` gives it.
    await this.#saveToConfiguration(this.#folders.filter(folder => folder !== path));
  }

  async #saveToConfiguration(folders: string[]): Promise<void> {
    // Must precede the update, or `refreshFolders` would take the stored list for a foreign
    // change.
    this.#folders = folders;
    await this.configurationRegistry
      .getConfiguration(SectionName)
      .update(DevelopmentExtensionsFolders, folders);
    this.apiSender.send('extensions-development-folders-changed');
    this.#onDidUpdateDevelopmentFolders.fire(this.getDevelopmentFolders());
  }

  /**
   * An id that is noted here makes `addDevelopmentFolder` refuse a folder with the same extension
   * until `removeExternalExtensionId` takes it back.
   */
  addExternalExtensionId(extensionId: string): void {
    this.#externalExtensionIds.add(extensionId);
  }

  removeExternalExtensionId(extensionId: string): void {
    this.#externalExtensionIds.delete(extensionId);
  }
}
