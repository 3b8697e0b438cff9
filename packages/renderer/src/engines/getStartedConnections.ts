import { toEngineId } from '@velkor-desktop/core-api/engine-info';
import type { ProviderContainerConnectionInfo } from '@velkor-desktop/core-api/provider-connection-info';
import type { ProviderInfo } from '@velkor-desktop/core-api/provider-info';

/** The connections to the container engines that run; with an id, to this one alone. */
export function getStartedConnections(
  providers: readonly ProviderInfo[],
  engineId?: string,
): ProviderContainerConnectionInfo[] {
  return providers.flatMap(({ id, containerConnections }) =>
    containerConnections.filter(
      connection =>
        connection.status === 'started' &&
        (engineId === undefined || engineId === toEngineId(id, connection)),
    ),
  );
}
