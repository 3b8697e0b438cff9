import type Dockerode from 'dockerode';
import type { NetworkContainer } from 'dockerode';

/**
 * Which containers need which network, by the networks' ids or, of containers that never ran, their names. An engine says it
 * only of those that run, and a Docker engine leaves even that out of its list.
 */
export function findAttachedContainers(
  containers: readonly Dockerode.ContainerInfo[],
): Map<string, Record<string, NetworkContainer>> {
  const networks = new Map<string, Record<string, NetworkContainer>>();
  for (const { Id, Names, NetworkSettings } of containers) {
    for (const [name, endpoint] of Object.entries(NetworkSettings?.Networks ?? {})) {
      const network = endpoint.NetworkID || name;
      const attached = networks.get(network) ?? {};
      attached[Id] = {
        Name: Names[0]?.replace(/^\//, '') ?? '',
        EndpointID: endpoint.EndpointID,
        MacAddress: endpoint.MacAddress,
        IPv4Address: endpoint.IPAddress,
        IPv6Address: endpoint.GlobalIPv6Address,
      };
      networks.set(network, attached);
    }
  }
  return networks;
}
