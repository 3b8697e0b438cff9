/*
 * Checks the form, has the engine make the network, sets its DNS servers and reloads the list. The
 * order matters, as the update needs the id from the creation. If the update fails, this rejects
 * although the network exists by then.
 */
import type { ContainerConnectionRef } from '@velkor-desktop/core-api/engine-info';
import { buildNetworkOptions, type NetworkFields, needsSubnet } from './buildNetworkOptions.ts';
import { networksStore } from './networksListInfo.ts';

/** Makes a network. Answers with its engine's id, once the list has the network. */
export async function createNetwork(
  connection: ContainerConnectionRef | undefined,
  fields: NetworkFields,
  dnsServers: readonly string[],
): Promise<string> {
  if (!connection) throw new Error('There is no container engine available.');
  if (needsSubnet(fields) && !fields.subnet) {
    throw new Error('Subnet is required for ipvlan/macvlan networks.');
  }
  const { name, endpoint } = connection;
  const { Id, engineId } = await window.createNetwork({ name, endpoint }, buildNetworkOptions(fields));
  if (!Id || !engineId) throw new Error('Network creation failed: Missing network ID or engine ID');
  const servers = dnsServers.filter(server => server.trim() !== '');
  if (servers.length > 0) await window.updateNetwork(engineId, Id, servers, []);
  await networksStore.reload();
  return engineId;
}
