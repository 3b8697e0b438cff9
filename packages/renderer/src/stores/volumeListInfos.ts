import VolumeIcon from '../icons/VolumeIcon.svelte';
import { VolumeUtils } from '../volumes/VolumeUtils.ts';
import { containerEvents } from './containerEvents.ts';
import { createResourceStore } from './createResourceStore.ts';
import { engineEvents } from './engineEvents.ts';

const FETCH_USAGE = 'fetchUsage';

const volumeUtils = new VolumeUtils();

export const volumesStore = createResourceStore({
  name: 'volumes',
  icon: VolumeIcon,
  events: [...engineEvents, ...containerEvents, 'volume-event'],
  load: async (...args: unknown[]) => {
    const engines = await window.listVolumes(args[0] === FETCH_USAGE);
    return engines.flatMap(({ Volumes }) => Volumes).map(volume => volumeUtils.toVolumeInfoUI(volume));
  },
  identity: ['engineId', 'name'],
  status: 'status',
});

/** The volumes of all engines. */
export const volumeListInfos = volumesStore.records;
/** What the volumes list searches for. */
export const volumeSearchPattern = volumesStore.searchPattern;
export const filtered = volumesStore.filtered;

/** Loads the volumes with their sizes, which takes an engine long. The next event's load is without them again. */
export function fetchVolumeUsage(): Promise<void> {
  return volumesStore.reload(FETCH_USAGE);
}
