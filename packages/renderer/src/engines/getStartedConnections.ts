import type { ProviderContainerConnectionInfo } from '@velkor-desktop/core-api/provider-connection-info';
import type { ProviderInfo } from '@velkor-desktop/core-api/provider-info';

/** The connections to the container engines that run; with an id, to this one alone. */
export function getStartedConnections(
  providers: readonly ProviderInfo[],
  engineId?: string,
): ProviderContainerConnectionInfo[] {
  return providers.flatMap(({ id, containerConnections }) =>
    containerConnections.filter(
      ({ status, name }) => status === 'started' && (engineId === undefined || engineId === `${id}.${name}`),
    ),
  );
}
