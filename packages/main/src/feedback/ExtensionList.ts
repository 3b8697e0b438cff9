import type { ExtensionInfo } from '@velkor-desktop/core-api/extension-info';

/** The loaded extensions, as far as a bug report names them. */
export interface ExtensionList {
  listExtensions(): Promise<readonly Pick<ExtensionInfo, 'id' | 'name' | 'state'>[]>;
}
