/** Where the application keeps its files. All paths are absolute; a folder may not exist yet. */
export interface Directories {
  /** Holds `settings.json`. */
  getConfigurationDirectory(): string;
  /** The extensions that the user installed. */
  getPluginsDirectory(): string;
  /** Watched for extension packages that the user drops there. */
  getPluginsScanDirectory(): string;
  /** One folder for each extension's own files. */
  getExtensionsStorageDirectory(): string;
  /** Docker Desktop extensions. */
  getContributionStorageDir(): string;
  /** The encrypted secrets. */
  getSafeStorageDirectory(): string;
  getDataDirectory(): string;
  /** On macOS, where device management puts preferences: for the machine or, with a name, for that user. */
  getManagedPreferencesDir(userName?: string): string | undefined;
  /** The administrator's settings files. */
  getManagedDefaultsDirectory(): string;
}

/** Under this symbol the container holds the `Directories`. */
export const Directories = Symbol.for('Directories');
