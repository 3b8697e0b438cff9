import type { ContainerConnectionRef, EngineReport } from '../engine-info.ts';
import type { CreatedNetwork, NetworkCreateOptions, NetworkInfo } from '../network-info.ts';
import { area } from './area.ts';
import { request } from './operation.ts';

type Network = [engineId: string, networkId: string];

export const networks = area('container-provider-registry', {
  listNetworks: request<[], NetworkInfo[]>(),
  createNetwork: request<
    [connection: ContainerConnectionRef, options: NetworkCreateOptions],
    CreatedNetwork
  >(),
  removeNetwork: request<Network, void>(),
  updateNetwork: request<[...Network, addDNSServers: string[], removeDNSServers: string[]], EngineReport>(),
  inspectNetwork: request<Network, NetworkInfo>(),
  getNetworkDrivers: request<[connection: ContainerConnectionRef], string[]>(),
});
