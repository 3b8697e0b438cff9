import { type EngineOrigin, toEngineId } from '@velkor-desktop/core-api/engine-info';
import type { ProviderInfo } from '@velkor-desktop/core-api/provider-info';

export interface ListedEngine {
  id: string;
  name: string;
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
    })),
  );
  const names = new Map(records.map(({ engineId, engineName }) => [engineId, engineName]));
  return [...names].map(([id, name]) => {
    const namesakes = connections.filter(({ provider }) => provider === name);
    const own = namesakes.length > 1 ? namesakes.find(connection => connection.id === id) : undefined;
    return { id, name: own?.displayName ?? name };
  });
}
