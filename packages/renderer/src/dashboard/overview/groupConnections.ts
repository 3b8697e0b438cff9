import { toEngineId } from '@velkor-desktop/core-api/engine-info';
import type {
  ProviderConnectionInfo,
  ProviderContainerConnectionInfo,
} from '@velkor-desktop/core-api/provider-connection-info';
import type { ProviderInfo } from '@velkor-desktop/core-api/provider-info';
import type { ContainerInfoUI } from '../../containers/ContainerInfoUI.ts';

export interface ConnectionItem<Connection = ProviderConnectionInfo> {
  provider: ProviderInfo;
  connection: Connection;
}

interface EngineItem extends ConnectionItem<ProviderContainerConnectionInfo> {
  /** The clusters and machines that run in the engine. */
  children: ConnectionItem[];
}

/** Tells the item from all others in its list, also where an extension gave two connections the same name. */
export function keyOf({ provider, connection }: ConnectionItem, index: number): string {
  return `${provider.internalId}:${connection.connectionType}:${connection.name}:${index}`;
}

/** The container engines, each with what runs in it, and the clusters and machines that stand alone. */
export function groupConnections(
  providers: readonly ProviderInfo[],
  containers: readonly Pick<ContainerInfoUI, 'engineId' | 'labels'>[],
): { engines: EngineItem[]; standalone: ConnectionItem[] } {
  const engines = providers.flatMap(provider =>
    provider.containerConnections.map((connection): EngineItem => ({ provider, connection, children: [] })),
  );
  const others = providers.flatMap((provider): ConnectionItem[] =>
    [...provider.kubernetesConnections, ...provider.vmConnections].map(connection => ({
      provider,
      connection,
    })),
  );
  const standalone: ConnectionItem[] = [];
  for (const item of others) {
    const { name, connectionType } = item.connection;
    const engineId = containers.find(({ labels }) => Object.values(labels).includes(name))?.engineId;
    const engine = engines.find(({ provider, connection }) =>
      connectionType === 'vm'
        ? // The machine of an engine has the engine's name.
          provider.internalId === item.provider.internalId && connection.name === name
        : toEngineId(provider.id, connection) === engineId,
    );
    (engine?.children ?? standalone).push(item);
  }
  return { engines, standalone };
}
