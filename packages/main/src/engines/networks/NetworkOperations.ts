/*
 * Lists, inspects, creates, changes and removes networks, and names the drivers that an engine
 * offers. Listing asks each engine for its containers as well, to fill in who is attached to a
 * network, and adds the provider's origin to what it returns. Most operations find their engine
 * inside trackOperation, so a failed lookup counts as a failure of the operation.
 */
import type { ContainerConnectionRef, EngineReport } from '@velkor-desktop/core-api/engine-info';
import type {
  CreatedNetwork,
  NetworkCreateOptions,
  NetworkInfo,
} from '@velkor-desktop/core-api/network-info';
import type { UsageTracker } from '../../host/UsageTracker.ts';
import type { Patience } from '../connections/EngineAnswers.ts';
import type { AttachedProvider, EngineConnections } from '../connections/EngineConnections.ts';
import type { EngineLists } from '../connections/EngineLists.ts';
import { typedOriginOf } from '../connections/originOf.ts';
import { trackOperation } from '../trackOperation.ts';
import { findAttachedContainers } from './findAttachedContainers.ts';

/** What can be done with networks. */
export class NetworkOperations {
  constructor(
    private readonly connections: EngineConnections,
    private readonly lists: EngineLists,
    private readonly telemetry: UsageTracker,
  ) {}

  listNetworks(patience?: Patience): Promise<NetworkInfo[]> {
    // Handles one engine. It is handed to gather below, together with the patience of the caller.
    const list = async (provider: AttachedProvider): Promise<NetworkInfo[]> => {
      const { api } = provider;
      // The two requests don't depend on each other and run at once. If one fails, the listing of
      // this engine fails. With all set, stopped containers are included.
      const [networks, containers] = await Promise.all([
        api.listNetworks(),
        api.listContainers({ all: true }),
      ]);
      const attached = findAttachedContainers(containers);
      // Containers may be filed under the network's name or its id, so both are looked up, and a
      // miss spreads nothing. Later entries win: for the same container, what the engine itself
      // reports in Containers replaces what was found by id, and that replaces what was found by
      // name.
      return networks.map(network => ({
        ...network,
        Containers: { ...attached.get(network.Name), ...attached.get(network.Id), ...network.Containers },
        ...typedOriginOf(provider),
      }));
    };
    return this.lists.gather('listNetworks', list, patience);
  }

  inspectNetwork(engineId: string, networkId: string): Promise<NetworkInfo> {
    return trackOperation(this.telemetry, 'inspectNetwork', async () => {
      const provider = this.connections.getMatchingProvider(engineId);
      // The origin is spread last, so its fields win over any of the same name in the engine's
      // answer.
      return { ...(await provider.api.getNetwork(networkId).inspect()), ...typedOriginOf(provider) };
    });
  }

  /**
   * CheckDuplicate comes before the options, so a value given there replaces it. Only the id of
   * the answer is kept, under the name Id, next to the engine's.
   */
  createNetwork(connection: ContainerConnectionRef, options: NetworkCreateOptions): Promise<CreatedNetwork> {
    return trackOperation(this.telemetry, 'createNetwork', async () => {
      const { api, id: engineId } = this.connections.getMatchingContainerProvider(connection);
      // Older engines otherwise make another network of the same name, which can then no longer be told from the first.
      const { id: Id } = await api.createNetwork({ CheckDuplicate: true, ...options });
      return { Id, engineId };
    });
  }

  removeNetwork(engineId: string, networkId: string): Promise<void> {
    return trackOperation(this.telemetry, 'removeNetwork', async () => {
      // Awaited but not returned: a failure still reaches the caller, while the engine's answer is
      // dropped.
      await this.connections.getMatchingEngine(engineId).getNetwork(networkId).remove();
    });
  }

  /** Only Velkor engines can change the name servers of a network. */
  updateNetwork(
    engineId: string,
    networkId: string,
    addDNSServers: string[],
    removeDNSServers: string[],
  ): Promise<EngineReport> {
    return trackOperation(this.telemetry, 'updateNetwork', async () =>
      this.connections
        .getMatchingVelkorEngineLibVelkor(engineId)
        .updateNetwork(networkId, addDNSServers, removeDNSServers),
    );
  }

  async getNetworkDrivers(connection: ContainerConnectionRef): Promise<string[]> {
    const { Plugins } = await this.connections.getMatchingEngineFromConnection(connection).info();
    // An engine that reports no plugins, or none for networks, gives an empty list and not an
    // error.
    return Plugins?.Network ?? [];
  }
}
