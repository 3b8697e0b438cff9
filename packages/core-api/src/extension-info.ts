import type { IconSource } from './icon-source.ts';

export type ExtensionState = 'starting' | 'started' | 'stopping' | 'stopped' | 'failed';

/** A loaded extension, running or not. */
export interface ExtensionInfo {
  /** The publisher, a dot and the name. */
  id: string;
  name: string;
  displayName: string;
  description: string;
  version: string;
  publisher: string;
  state: ExtensionState;
  error?: { message: string; stack?: string };
  /** The extension's folder. */
  path: string;
  /** Its folder may be deleted when it is removed. */
  removable: boolean;
  devMode: boolean;
  /** Shipped with the application. */
  bundled: boolean;
  /** The bundled extension that this one replaces. */
  overrides?: { id: string; version: string };
  /** A newer version that the catalog has. */
  update?: { version: string; ociUri: string };
  autoUpdateDisabled: boolean;
  /** Markdown. */
  readme: string;
  icon?: IconSource;
  repository?: string | { type: string; url: string; directory?: string };
  homepage?: string;
}
