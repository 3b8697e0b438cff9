import type Dockerode from 'dockerode';
import type { NetworkContainer } from 'dockerode';

/**
 * Which containers are attached to which network, by the networks' ids. A Docker engine says it only of a single network,
 * and leaves it out of its list.
 */
export function findAttachedContainers(
  containers: readonly Dockerode.ContainerInfo[],
): Map<string, Record<string, NetworkContainer>> {
  const networks = new Map<string, Record<string, NetworkContainer>>();
  for (const { Id, Names, NetworkSettings } of containers) {
    for (const endpoint of Object.values(NetworkSettings?.Networks ?? {})) {
      // One that doesn't run holds no place in the network, and doesn't keep it from being removed.
      if (!endpoint.EndpointID) continue;
      const attached = networks.get(endpoint.NetworkID) ?? {};
      attached[Id] = {
        Name: Names[0]?.replace(/^\//, '') ?? '',
        EndpointID: endpoint.EndpointID,
        MacAddress: endpoint.MacAddress,
        IPv4Address: endpoint.IPAddress,
        IPv6Address: endpoint.GlobalIPv6Address,
      };
      networks.set(endpoint.NetworkID, attached);
    }
  }
  return networks;
}
