import { toEngineId } from '@velkor-desktop/core-api/engine-info';
import type { ProviderInfo } from '@velkor-desktop/core-api/provider-info';
import type { Option } from '@velkor-desktop/ui';
import { capitalizeFirst } from '../text/capitalizeFirst.ts';
import { getStartedConnections } from './getStartedConnections.ts';

/** The running engines to choose from: by their type or, where several have the same, by their own names. */
export function environmentOptions(providers: readonly ProviderInfo[]): Option[] {
  const started = providers.flatMap(provider =>
    getStartedConnections([provider]).map(({ name, displayName, type }) => ({
      engineId: toEngineId(provider.id, { name }),
      displayName,
      type,
    })),
  );
  return started.map(({ engineId, displayName, type }) => ({
    label: started.filter(other => other.type === type).length > 1 ? displayName : capitalizeFirst(type),
    value: engineId,
  }));
}
