import { writable } from 'svelte/store';
import VolumeIcon from '../icons/VolumeIcon.svelte';
import type { VolumeInfoUI } from '../volumes/VolumeInfoUI.ts';
import { VolumeUtils } from '../volumes/VolumeUtils.ts';
import { changeRecords } from './changeRecords.ts';
import { containerEvents } from './containerEvents.ts';
import { EventFedStore } from './EventFedStore.ts';
import { engineEvents } from './engineEvents.ts';
import { filterByText } from './filterByText.ts';
import { startedGate } from './startedGate.ts';

const FETCH_USAGE = 'fetchUsage';

/** The volumes of all engines. */
export const volumeListInfos = writable<VolumeInfoUI[]>([]);

/** What the volumes list searches for. */
export const volumeSearchPattern = writable('');

export const filtered = filterByText(volumeListInfos, volumeSearchPattern);

const volumeUtils = new VolumeUtils();

const info = new EventFedStore(
  'volumes',
  volumeListInfos,
  startedGate(),
  [...engineEvents, ...containerEvents, 'volume-event'],
  ['extensions-already-started'],
  async (...args) => {
    const engines = await window.listVolumes(args[0] === FETCH_USAGE);
    return engines.flatMap(({ Volumes }) => Volumes).map(volume => volumeUtils.toVolumeInfoUI(volume));
  },
  VolumeIcon,
).setupWithDebounce();

/** Loads the volumes with their sizes, which takes an engine long. The next event's load is without them again. */
export function fetchVolumeUsage(): Promise<void> {
  return info.fetch(FETCH_USAGE);
}

export function updateVolumeStatus(engineId: string, name: string, status: string): void {
  changeRecords(volumeListInfos, { engineId, name }, { status });
}
