import type { ExtensionInfo } from '@velkor-desktop/core-api/extension-info';

/** Tells which extensions are there, whether they run or not. */
export interface InstalledExtensions {
  listExtensions(): Promise<readonly Pick<ExtensionInfo, 'id' | 'removable'>[]>;
}
