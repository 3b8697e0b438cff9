import { type EngineOrigin, type EngineType, toEngineId } from '@velkor-desktop/core-api/engine-info';
import type { ProviderInfo } from '@velkor-desktop/core-api/provider-info';

export interface ListedEngine {
  id: string;
  name: string;
  /** Unknown once the engine has gone. */
  type?: EngineType;
}

/** The engines that records come from, each once. Those that share a name are called after their connections. */
export function listEngines(
  records: readonly EngineOrigin[],
  providers: readonly ProviderInfo[],
): ListedEngine[] {
  const connections = providers.flatMap(({ id, name: provider, containerConnections }) =>
    containerConnections.map(connection => ({
      id: toEngineId(id, connection),
      provider,
      displayName: connection.displayName,
      type: connection.type,
    })),
  );
  const names = new Map(records.map(({ engineId, engineName }) => [engineId, engineName]));
  return [...names].map(([id, name]) => {
    const own = connections.find(connection => connection.id === id);
    const isShared = connections.filter(({ provider }) => provider === name).length > 1;
    return { id, name: (isShared && own?.displayName) || name, type: own?.type };
  });
}
