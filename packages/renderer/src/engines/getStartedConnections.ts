import type { ProviderContainerConnectionInfo } from '@velkor-desktop/core-api/provider-connection-info';
import type { ProviderInfo } from '@velkor-desktop/core-api/provider-info';

/** The connections to the container engines that run. */
export function getStartedConnections(providers: readonly ProviderInfo[]): ProviderContainerConnectionInfo[] {
  return providers
    .flatMap(({ containerConnections }) => containerConnections)
    .filter(({ status }) => status === 'started');
}
