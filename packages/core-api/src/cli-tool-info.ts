import type { ExtensionDescriptor } from './extension-descriptor.ts';
import type { IconSource } from './icon-source.ts';

/** A command-line tool that an extension looks after. */
export interface CliToolInfo {
  /** The extension's id, a dot and the tool's name. */
  id: string;
  name: string;
  displayName: string;
  /** Markdown. */
  description: string;
  state: 'registered';
  images: { icon?: IconSource };
  extensionInfo: ExtensionDescriptor;
  /** Absent when the tool isn't installed. */
  version?: string;
  path?: string;
  /** The version that an update leads to, where the user has no choice. */
  newVersion?: string;
  canUpdate: boolean;
  canInstall: boolean;
}
