import {
  type ContainerConnectionRef,
  isSameConnection,
  toEngineId,
} from '@velkor-desktop/core-api/engine-info';
import type { ProviderInfo } from '@velkor-desktop/core-api/provider-info';

/** The id by which the records of an engine's objects name it. */
export function getEngineId(
  providers: readonly ProviderInfo[],
  connection: ContainerConnectionRef,
): string | undefined {
  const provider = providers.find(({ containerConnections }) =>
    containerConnections.some(other => isSameConnection(other, connection)),
  );
  return provider && toEngineId(provider.id, connection);
}
