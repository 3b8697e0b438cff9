import VolumeIcon from '../icons/VolumeIcon.svelte';
import { containerEvents } from '../stores/containerEvents.ts';
import { createResourceStore } from '../stores/createResourceStore.ts';
import { engineEvents } from '../stores/engineEvents.ts';
import type { VolumeInfoUI } from './VolumeInfoUI.ts';
import { VolumeUtils } from './VolumeUtils.ts';

const volumeUtils = new VolumeUtils();

export const volumesStore = createResourceStore({
  name: 'volumes',
  icon: VolumeIcon,
  events: [...engineEvents, ...containerEvents, 'volume-event'],
  load: () => listVolumes(false),
  identity: ['engineId', 'name'],
  status: 'status',
});

/** The volumes of all engines. */
export const volumeListInfos = volumesStore.records;
/** What the volumes list searches for. */
export const volumeSearchPattern = volumesStore.searchPattern;
export const filtered = volumesStore.filtered;

/** Answers with the failure, if there was one. */
export function removeVolume({ engineId, name }: VolumeInfoUI): Promise<Error | undefined> {
  return volumesStore.run({ engineId, name }, 'DELETING', () => window.removeVolume(engineId, name));
}

/** Finds out the sizes of the volumes, which takes an engine long. They are shown until the next list, since volumes grow. */
export async function fetchVolumeUsage(): Promise<void> {
  const measured = new Map((await listVolumes(true)).map(volume => [keyOf(volume), volume]));
  await volumesStore.reload();
  volumeListInfos.update(volumes =>
    volumes.map(volume => {
      const { size, humanSize } = measured.get(keyOf(volume)) ?? volume;
      return { ...volume, size, humanSize };
    }),
  );
}

async function listVolumes(withSizes: boolean): Promise<VolumeInfoUI[]> {
  const lists = await window.listVolumes(withSizes);
  return lists.flatMap(({ Volumes }) => Volumes).map(volume => volumeUtils.toVolumeInfoUI(volume));
}

function keyOf({ engineId, name }: VolumeInfoUI): string {
  return [engineId, name].join('\n');
}
