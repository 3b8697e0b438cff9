import type { Disposable } from '@velkor-desktop/core-api/events/Disposable';
import type { Event } from '@velkor-desktop/core-api/events/EventEmitter';
import type { IconSource } from '@velkor-desktop/core-api/icon-source';
import type { Logger } from './logger.d.ts';

/** Whether the extension looks after the tool, or the user has it from elsewhere. */
export type CliToolInstallationSource = 'extension' | 'external';

export interface CliToolOptions {
  name: string;
  displayName: string;
  markdownDescription: string;
  /** The path is relative to the extension's folder. */
  images?: { icon?: IconSource };
  /** Absent when the tool isn't installed. */
  version?: string;
  path?: string;
  installationSource?: CliToolInstallationSource;
}

export type CliToolUpdateOptions = { version: string } & Partial<Omit<CliToolOptions, 'name' | 'version'>>;

interface CliToolUpdater {
  doUpdate(logger: Logger): Promise<void>;
}

/** Updates the tool to one version that is known beforehand. */
export interface CliToolUpdate extends CliToolUpdater {
  version: string;
}

/** Updates the tool to a version that the user selects. */
export interface CliToolSelectUpdate extends CliToolUpdater {
  version?: string;
  selectVersion(): Promise<string>;
}

export interface CliToolInstaller {
  /** With `latest` the newest version is taken without asking. */
  selectVersion(latest?: boolean): Promise<string>;
  /** Installs the version that was selected last. */
  doInstall(logger: Logger): Promise<void>;
  doUninstall(logger: Logger): Promise<void>;
}

/** A command-line tool that the extension looks after. */
export interface CliTool extends Readonly<CliToolOptions> {
  /** The extension's id, a dot and the tool's name. */
  readonly id: string;
  readonly state: 'registered';
  readonly images: { readonly icon?: IconSource };
  readonly extensionInfo: { readonly id: string; readonly label: string };
  updateVersion(options: CliToolUpdateOptions): void;
  readonly onDidUpdateVersion: Event<string>;
  readonly onDidUninstall: Event<void>;
  registerUpdate(update: CliToolUpdate | CliToolSelectUpdate): Disposable;
  registerInstaller(installer: CliToolInstaller): Disposable;
  dispose(): void;
}

/** A command-line tool as all extensions see it. */
export type CliToolInfo = Pick<
  CliTool,
  'id' | 'name' | 'displayName' | 'markdownDescription' | 'images' | 'version' | 'path' | 'extensionInfo'
>;

/** The command-line tools that extensions look after. */
export interface CliNamespace {
  createCliTool(options: CliToolOptions): CliTool;
  getCliTool(id: string): CliToolInfo | undefined;
  readonly all: CliToolInfo[];
  readonly onDidChange: Event<void>;
}
