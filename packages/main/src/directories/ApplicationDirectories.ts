/*
 * Keeps three given folders and derives the others by joining a fixed name to the data root. It
 * only computes paths: nothing here creates a folder or checks that it exists.
 */
import { join } from 'node:path';
import type { Directories } from './Directories.ts';

/** What every layout has in common: where the folders lie under the data root. */
export class ApplicationDirectories implements Directories {
  /**
   * Given separately, as it need not lie under the data root: the XDG layout has it under
   * `.config`.
   */
  readonly #configuration: string;
  readonly #data: string;
  readonly #managedDefaults: string;

  constructor(folders: { configuration: string; data: string; managedDefaults: string }) {
    this.#configuration = folders.configuration;
    this.#data = folders.data;
    this.#managedDefaults = folders.managedDefaults;
  }

  getConfigurationDirectory(): string {
    return this.#configuration;
  }

  getPluginsDirectory(): string {
    // A data root of `/srv/me` gives `/srv/me/plugins`.
    return join(this.#data, 'plugins');
  }

  getPluginsScanDirectory(): string {
    return join(this.#data, 'plugins-scanning');
  }

  getExtensionsStorageDirectory(): string {
    return join(this.#data, 'extensions-storage');
  }

  getContributionStorageDir(): string {
    return join(this.#data, 'contributions');
  }

  getSafeStorageDirectory(): string {
    return join(this.#data, 'safe-storage');
  }

  getDataDirectory(): string {
    return this.#data;
  }

  /**
   * Undefined tells the caller that there is no such folder, whichever user is named.
   */
  getManagedPreferencesDir(_userName?: string): string | undefined {
    return undefined;
  }

  getManagedDefaultsDirectory(): string {
    return this.#managedDefaults;
  }
}
