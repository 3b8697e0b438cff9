/*
 * Declares the requests that list, add and remove folders of extensions under development. A
 * folder is identified by its path, and both changes return nothing.
 */
import type { ExtensionDevelopmentFolderInfo } from '../extension-development-folder-info.ts';
import { area } from './area.ts';
import { request } from './operation.ts';

export const extensionDevelopmentFolders = area('extension-development-folders', {
  listExtensionDevelopmentFolders: request<[], ExtensionDevelopmentFolderInfo[]>('getDevelopmentFolders'),
  trackExtensionFolder: request<[path: string], void>('addDevelopmentFolder'),
  untrackExtensionFolder: request<[path: string], void>('removeDevelopmentFolder'),
});
