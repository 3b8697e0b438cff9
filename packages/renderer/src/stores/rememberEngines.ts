import { toEngineId } from '@velkor-desktop/core-api/engine-info';
import type { ProviderContainerConnectionInfo } from '@velkor-desktop/core-api/provider-connection-info';
import { get } from 'svelte/store';
import { providerInfos } from './providerInfos.ts';

/** The returned function names an engine whose place another has taken since, as when a Docker context is changed. */
export function rememberEngines(): () => string | undefined {
  const before = locateEngines();
  return () => {
    const replaced = [...locateEngines()].find(
      ([id, { registrationId }]) => before.has(id) && before.get(id)?.registrationId !== registrationId,
    );
    return replaced?.[1].displayName;
  };
}

/** The engines by their ids. */
function locateEngines(): Map<string, ProviderContainerConnectionInfo> {
  return new Map(
    get(providerInfos).flatMap(({ id, containerConnections }) =>
      containerConnections.map(connection => [toEngineId(id, connection), connection]),
    ),
  );
}
