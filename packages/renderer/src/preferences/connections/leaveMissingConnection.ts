import type { ProviderConnectionInfo } from '@velkor-desktop/core-api/provider-connection-info';
import type { ProviderInfo } from '@velkor-desktop/core-api/provider-info';
import { untrack } from 'svelte';
import { router } from '../../navigation/Router.ts';
import { routeForPage } from '../../navigation/routeForPage.ts';
import { pastStartupEvents } from '../../stores/startupEvents.ts';

/** Leads to the resources from a page whose connection or provider is not among those that there are. */
export function leaveMissingConnection(
  shown: ProviderConnectionInfo | ProviderInfo | undefined,
  providers: readonly ProviderInfo[],
): void {
  const isAbsent = !shown && providers.length > 0;
  // Until the extensions have started, it may still come.
  if (isAbsent && pastStartupEvents.has('extensions-already-started')) {
    untrack(() => router.replaceHistoryEntry(routeForPage({ page: 'resources' })));
  }
}
