/*
 * Keeps the networks of all engines in one store, loaded through the window and converted for the
 * screens. The other exports are views of that store or run actions on it.
 */
import { ContainerIcon } from '@velkor-desktop/ui';
import { containerEvents } from '../stores/containerEvents.ts';
import { createResourceStore } from '../stores/createResourceStore.ts';
import { engineEvents } from '../stores/engineEvents.ts';
import type { NetworkInfoUI } from './NetworkInfoUI.ts';
import { NetworkUtils } from './NetworkUtils.ts';

const networkUtils = new NetworkUtils();

/**
 * Events of containers are included because a network's status depends on whether a container uses
 * it.
 */
export const networksStore = createResourceStore({
  name: 'networks',
  icon: ContainerIcon,
  events: [...engineEvents, ...containerEvents, 'network-event'],
  load: async () => (await window.listNetworks()).map(network => networkUtils.toNetworkInfoUI(network)),
  identity: ['engineId', 'id'],
  status: 'status',
});

/** The networks of all engines. */
export const networksListInfo = networksStore.records;
/** What the networks list searches for. */
export const networkSearchPattern = networksStore.searchPattern;
export const filtered = networksStore.filtered;

/** Answers with the failure, if there was one. */
export function removeNetwork({ engineId, id }: NetworkInfoUI): Promise<Error | undefined> {
  // These two fields are the store's `identity`. The removal is passed as a function, so that
  // `run` starts it.
  return networksStore.run({ engineId, id }, 'DELETING', () => window.removeNetwork(engineId, id));
}
