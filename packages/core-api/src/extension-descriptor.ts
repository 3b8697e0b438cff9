import type { IconSource } from './icon-source.ts';

/** How an extension is named to those that it registers something with. */
export interface ExtensionDescriptor {
  /** The publisher, a dot and the name. */
  id: string;
  /** The name for people. */
  label: string;
  version: string;
  publisher: string;
  name: string;
  /** The folder that the extension lies in. */
  extensionPath: string;
  icon?: IconSource;
}
