import type { VolumeInfo } from '@velkor-desktop/core-api/volume-info';
import VolumeIcon from '../icons/VolumeIcon.svelte';
import { containerEvents } from '../stores/containerEvents.ts';
import { createResourceStore } from '../stores/createResourceStore.ts';
import { engineEvents } from '../stores/engineEvents.ts';
import { VolumeUtils } from './VolumeUtils.ts';

const volumeUtils = new VolumeUtils();
/** In bytes, as they were when they were gathered: other lists come without. */
let sizes: ReadonlyMap<string, number> = new Map();

export const volumesStore = createResourceStore({
  name: 'volumes',
  icon: VolumeIcon,
  events: [...engineEvents, ...containerEvents, 'volume-event'],
  load: async () =>
    (await listVolumes(false)).map(volume => {
      const Size = sizes.get(keyOf(volume)) ?? volume.UsageData.Size;
      return volumeUtils.toVolumeInfoUI({ ...volume, UsageData: { ...volume.UsageData, Size } });
    }),
  identity: ['engineId', 'name'],
  status: 'status',
});

/** The volumes of all engines. */
export const volumeListInfos = volumesStore.records;
/** What the volumes list searches for. */
export const volumeSearchPattern = volumesStore.searchPattern;
export const filtered = volumesStore.filtered;

/** Finds out the sizes of the volumes, which takes an engine long. */
export async function fetchVolumeUsage(): Promise<void> {
  const volumes = await listVolumes(true);
  sizes = new Map(volumes.map(volume => [keyOf(volume), volume.UsageData.Size]));
  await volumesStore.reload();
}

async function listVolumes(withSizes: boolean): Promise<VolumeInfo[]> {
  return (await window.listVolumes(withSizes)).flatMap(({ Volumes }) => Volumes);
}

/** A new volume may have the name of one that was deleted. */
function keyOf({ engineId, Name, CreatedAt }: VolumeInfo): string {
  return [engineId, Name, CreatedAt].join('\n');
}
