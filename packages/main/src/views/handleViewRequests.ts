/*
 * Lets the page ask for one extension's view contributions, which the registry answers with an
 * empty list if it has none.
 */
import { views } from '@velkor-desktop/core-api/bridge/views';
import type { PageRequests } from '../ipc/PageRequests.ts';
import type { ViewRegistry } from './ViewRegistry.ts';

export function handleViewRequests(requests: PageRequests, viewRegistry: ViewRegistry): void {
  requests.answer(views, viewRegistry, {
    fetchExtensionViewsContributions: (extensionId: string) =>
      viewRegistry.fetchViewsContributions(extensionId),
  });
}
