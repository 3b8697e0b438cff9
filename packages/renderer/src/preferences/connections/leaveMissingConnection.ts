import type { ProviderConnectionInfo } from '@velkor-desktop/core-api/provider-connection-info';
import type { ProviderInfo } from '@velkor-desktop/core-api/provider-info';
import { untrack } from 'svelte';
import { router } from '../../navigation/Router.ts';
import { routeForPage } from '../../navigation/routeForPage.ts';
import { pastStartupEvents } from '../../stores/startupEvents.ts';

/** Leads to the resources from a page whose connection is not among those of the providers. */
export function leaveMissingConnection(
  connection: ProviderConnectionInfo | undefined,
  providers: readonly ProviderInfo[],
): void {
  const isAbsent = !connection && providers.length > 0;
  // Until the extensions have started, it may still come.
  if (isAbsent && pastStartupEvents.has('extensions-already-started')) {
    untrack(() => router.replaceHistoryEntry(routeForPage({ page: 'resources' })));
  }
}
