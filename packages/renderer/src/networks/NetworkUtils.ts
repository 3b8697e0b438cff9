/*
 * Turns a network as an engine reports it into the record that the screens show. The containers
 * are worked out first because the status follows from them.
 */
import type { NetworkInfo } from '@velkor-desktop/core-api/network-info';
import type { NetworkContainer, NetworkInfoUI } from './NetworkInfoUI.ts';

/** What the screens make of the engines' networks. */
export class NetworkUtils {
  toNetworkInfoUI(network: NetworkInfo): NetworkInfoUI {
    const containers = this.getNetworkContainers(network);
    // A configuration without a subnet adds nothing to `subnets`, but without any IPAM
    // configuration the field stays undefined.
    return {
      id: network.Id,
      shortId: network.Id.slice(0, 12),
      name: network.Name,
      driver: network.Driver,
      created: network.Created,
      engineId: network.engineId,
      engineName: network.engineName,
      engineType: network.engineType,
      status: containers.length > 0 ? 'USED' : 'UNUSED',
      containers,
      ipv6_enabled: network.EnableIPv6,
      labels: network.Labels ?? {},
      options: network.Options ?? {},
      subnets: network.IPAM?.Config?.flatMap(({ Subnet }) => Subnet ?? []),
    };
  }

  getNetworkContainers({ Containers }: NetworkInfo): NetworkContainer[] {
    // The ids are the keys of the engine's object. Where it gives none, the list is empty and the
    // status becomes UNUSED.
    return Object.entries(Containers ?? {}).map(([id, container]) => ({ id, name: container.Name ?? '' }));
  }
}
