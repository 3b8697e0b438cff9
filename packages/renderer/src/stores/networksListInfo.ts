/*
 * Holds the networks as UI records, made by networkUtils from what window.listNetworks returns,
 * and derives from them those that match the search. Engine, container and network events bring a
 * new load, but not before startedGate has opened. Between loads, updateNetworkStatus writes a
 * status straight into the list.
 */
import { ContainerIcon } from '@velkor-desktop/ui';
import { writable } from 'svelte/store';
import type { NetworkInfoUI } from '../networks/NetworkInfoUI.ts';
import { NetworkUtils } from '../networks/NetworkUtils.ts';
import { changeRecords } from './changeRecords.ts';
import { containerEvents } from './containerEvents.ts';
import { EventFedStore } from './EventFedStore.ts';
import { engineEvents } from './engineEvents.ts';
import { filterByText } from './filterByText.ts';
import { startedGate } from './startedGate.ts';

/** The networks of all engines. */
export const networksListInfo = writable<NetworkInfoUI[]>([]);

/** What the networks list searches for. */
export const networkSearchPattern = writable('');

export const filtered = filterByText(networksListInfo, networkSearchPattern);

const networkUtils = new NetworkUtils();

new EventFedStore(
  'networks',
  networksListInfo,
  startedGate(),
  [...engineEvents, ...containerEvents, 'network-event'],
  ['extensions-already-started'],
  async () => (await window.listNetworks()).map(network => networkUtils.toNetworkInfoUI(network)),
  ContainerIcon,
).setupWithDebounce();

/**
 * Takes the engine's id besides the network's own, since one list mixes the networks of several
 * engines. No engine is called here.
 */
export function updateNetworkStatus(engineId: string, id: string, status: string): void {
  changeRecords(networksListInfo, { engineId, id }, { status });
}
