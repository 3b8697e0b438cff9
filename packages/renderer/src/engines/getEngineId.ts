import type { ContainerConnectionRef } from '@velkor-desktop/core-api/engine-info';
import type { ProviderInfo } from '@velkor-desktop/core-api/provider-info';

/** The id by which the records of an engine's objects name it. */
export function getEngineId(
  providers: readonly ProviderInfo[],
  { name, endpoint }: ContainerConnectionRef,
): string | undefined {
  const provider = providers.find(({ containerConnections }) =>
    containerConnections.some(
      connection => connection.name === name && connection.endpoint.socketPath === endpoint.socketPath,
    ),
  );
  return provider && `${provider.id}.${name}`;
}
