/*
 * Connects what pages ask about extensions and about development folders with the objects that
 * answer. Each group of requests is registered together with its object. The functions given along
 * with it translate requests that are named differently from the method which does the work, such
 * as removeExtension, which becomes a removal at the user's request.
 */
import { extensionDevelopmentFolders } from '@velkor-desktop/core-api/bridge/extensionDevelopmentFolders';
import { extensions } from '@velkor-desktop/core-api/bridge/extensions';
import type { PageRequests } from '../ipc/PageRequests.ts';
import type { ExtensionDevelopmentFolders } from './discovery/ExtensionDevelopmentFolders.ts';
import type { ExtensionLoader } from './ExtensionLoader.ts';

export function handleExtensionRequests(
  requests: PageRequests,
  extensionLoader: ExtensionLoader,
  developmentFolders: ExtensionDevelopmentFolders,
): void {
  requests.answer(extensions, extensionLoader, {
    removeExtension: (id: string) => extensionLoader.removeExtensionPerUserRequest(id),
  });
  requests.answer(extensionDevelopmentFolders, developmentFolders, {
    listExtensionDevelopmentFolders: () => developmentFolders.getDevelopmentFolders(),
    trackExtensionFolder: (path: string) => developmentFolders.addDevelopmentFolder(path),
    untrackExtensionFolder: (path: string) => developmentFolders.removeDevelopmentFolder(path),
  });
}
