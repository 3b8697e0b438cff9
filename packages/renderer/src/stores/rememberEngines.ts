import { toEngineId } from '@velkor-desktop/core-api/engine-info';
import { get } from 'svelte/store';
import { providerInfos } from './providerInfos.ts';

/** The returned function names an engine whose place another has taken since, as when a Docker context is changed. */
export function rememberEngines(): () => string | undefined {
  const before = locateEngines();
  return () => {
    const replaced = [...locateEngines()].find(
      ([id, { socketPath }]) => before.has(id) && before.get(id)?.socketPath !== socketPath,
    );
    return replaced?.[1].name;
  };
}

/** The engines by their ids. */
function locateEngines(): Map<string, { name: string; socketPath: string }> {
  return new Map(
    get(providerInfos).flatMap(({ id, containerConnections }) =>
      containerConnections.map(connection => [
        toEngineId(id, connection),
        { name: connection.displayName, socketPath: connection.endpoint.socketPath },
      ]),
    ),
  );
}
