/** One registry in the engine's `registries.conf`. Keys that aren't named here stay as they are. */
export interface RegistryConfigurationEntry {
  prefix?: string;
  /** The address: a host, with a port and path or without. */
  location?: string;
  insecure?: boolean;
  blocked?: boolean;
  mirror?: RegistryMirror[];
  [other: string]: unknown;
}

export interface RegistryMirror {
  location?: string;
  insecure?: boolean;
  [other: string]: unknown;
}

/** The content of `registries.conf`. */
export interface RegistryConfigurationFile {
  registry: RegistryConfigurationEntry[];
  [other: string]: unknown;
}

/** The file in which the engine, and its machines, find the registries' settings. */
export interface RegistryConfiguration {
  /** Applies the default registries and offers the set-up command. */
  init(): Promise<void>;
  readRegistriesConfContent(): Promise<RegistryConfigurationFile>;
  /** Changes the file's current content; no other change comes in between. Nothing is written when nothing changes. */
  changeRegistriesConfContent(change: (file: RegistryConfigurationFile) => void): Promise<void>;
  /** Whether every running machine sees the file. What is wrong is told in a dialog, or else logged. */
  checkRegistryConfFileExistsInVm(showWindowPopupError: boolean): Promise<boolean>;
  /** Writes the playbook with which a new machine's engine gets to see the file. */
  getPlaybookScriptPath(): Promise<string>;
}
