import type { NetworkInfo } from '@velkor-desktop/core-api/network-info';
import type { EngineLists } from '../connections/EngineLists.ts';
import { typedOriginOf } from '../connections/originOf.ts';

/** What can be done with networks. */
export class NetworkOperations {
  constructor(private readonly lists: EngineLists) {}

  listNetworks(): Promise<NetworkInfo[]> {
    return this.lists.gather('listNetworks', async provider => {
      const networks = await provider.api.listNetworks();
      return networks.map(network => ({ ...network, ...typedOriginOf(provider) }));
    });
  }
}
