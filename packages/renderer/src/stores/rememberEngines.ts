import { toEngineId } from '@velkor-desktop/core-api/engine-info';
import { get } from 'svelte/store';
import { providerInfos } from './providerInfos.ts';

/**
 * For a question about what engines have: the returned function fails once another engine has taken the place of one of them,
 * as when a Docker context is changed. What has the same name there isn't what was asked about.
 */
export function rememberEngines(): () => void {
  const asked = locateEngines();
  return () => {
    for (const [id, { name, socketPath }] of locateEngines()) {
      if (asked.has(id) && asked.get(id)?.socketPath !== socketPath) {
        throw new Error(`${name} is another engine by now, on which nothing was changed`);
      }
    }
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
