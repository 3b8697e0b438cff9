import type { ExtensionInfo } from '@velkor-desktop/core-api/extension-info';

/** A folder in which the user is developing an extension. */
export interface ExtensionFolderUIInfo {
  path: string;
  /** The path, by which the table knows the row. */
  name: string;
  /** What was loaded from the folder. */
  extension?: Pick<ExtensionInfo, 'id' | 'name' | 'state'>;
}

/** The extension must have stopped before its folder is forgotten. */
export function canUntrack({ extension }: ExtensionFolderUIInfo): boolean {
  return !extension || extension.state === 'stopped';
}

/** The files stay. */
export async function untrack({ path, extension }: ExtensionFolderUIInfo): Promise<void> {
  await window.untrackExtensionFolder(path);
  if (extension) await window.removeExtension(extension.id);
}
