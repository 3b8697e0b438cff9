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
    for (const [id, socketPath] of locateEngines()) {
      if (asked.has(id) && asked.get(id) !== socketPath) {
        throw new Error(`${id} is another engine by now, on which nothing was changed`);
      }
    }
  };
}

/** The engines' sockets by their ids. */
function locateEngines(): Map<string, string> {
  return new Map(
    get(providerInfos).flatMap(({ id, containerConnections }) =>
      containerConnections.map(
        connection => [toEngineId(id, connection), connection.endpoint.socketPath] as const,
      ),
    ),
  );
}
