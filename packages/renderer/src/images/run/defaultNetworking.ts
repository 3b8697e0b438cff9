import type { NetworkInfo } from '@velkor-desktop/core-api/network-info';
import type { ContainerInfoUI } from '../../containers/ContainerInfoUI.ts';

/** The id of the engine's own bridge, or else of its first network. */
export function getDefaultNetwork(networks: readonly NetworkInfo[]): string {
  return (networks.find(({ Name }) => Name === 'bridge') ?? networks[0])?.Id ?? '';
}

/** The id of the container that was created last of those that run, or else of the first. */
export function getDefaultContainer(containers: readonly ContainerInfoUI[]): string {
  const [newest] = containers
    .filter(({ state }) => state === 'RUNNING')
    .sort((a, b) => b.created - a.created);
  return (newest ?? containers[0])?.id ?? '';
}
