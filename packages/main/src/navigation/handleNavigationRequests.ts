/*
 * Connects the page's navigation requests to the NavigationManager, with handlers of their own for
 * the two requests whose names differ from the manager's methods.
 */
import { navigation } from '@velkor-desktop/core-api/bridge/navigation';
import type { PageRequests } from '../ipc/PageRequests.ts';
import type { NavigationManager } from './NavigationManager.ts';

export function handleNavigationRequests(requests: PageRequests, navigationManager: NavigationManager): void {
  requests.answer(navigation, navigationManager, {
    navigateToExtensionHistoryEntry: (extensionId: string, entryId: string) =>
      navigationManager.navigateToHistoryEntry(extensionId, entryId),
    getSearchableNavigationRoutes: () => navigationManager.getSearchableRoutes(),
  });
}
