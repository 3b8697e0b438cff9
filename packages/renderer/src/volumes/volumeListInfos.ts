import VolumeIcon from '../icons/VolumeIcon.svelte';
import { containerEvents } from '../stores/containerEvents.ts';
import { createResourceStore } from '../stores/createResourceStore.ts';
import { engineEvents } from '../stores/engineEvents.ts';
import type { VolumeInfoUI } from './VolumeInfoUI.ts';
import { VolumeUtils } from './VolumeUtils.ts';

/** Between two measurements. */
const SHORTEST_PAUSE = 5000;
/** In times of the last measurement, which leaves the engine and its disk little time for anything else. */
const PAUSE_SHARE = 4;

const volumeUtils = new VolumeUtils();
/** As they were measured last, by the volumes' keys. */
let sizes: ReadonlyMap<string, Pick<VolumeInfoUI, 'size' | 'humanSize'>> = new Map();

export const volumesStore = createResourceStore({
  name: 'volumes',
  icon: VolumeIcon,
  events: [...engineEvents, ...containerEvents, 'volume-event'],
  load: async () => (await listVolumes(false)).map(volume => ({ ...volume, ...sizes.get(keyOf(volume)) })),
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

/** Finds out the sizes of the volumes, which takes an engine long, and keeps them current until it is disposed. */
export class VolumeSizes {
  #next: ReturnType<typeof setTimeout> | undefined;
  #isOver = false;

  async fetchVolumeUsage(): Promise<void> {
    const start = performance.now();
    try {
      const measured = await listVolumes(true);
      if (this.#isOver) return;
      sizes = new Map(measured.map(({ size, humanSize, ...volume }) => [keyOf(volume), { size, humanSize }]));
      await volumesStore.reload();
    } finally {
      clearTimeout(this.#next);
      const pause = Math.max(SHORTEST_PAUSE, (performance.now() - start) * PAUSE_SHARE);
      if (!this.#isOver) this.#next = setTimeout(() => void this.#repeat(), pause);
    }
  }

  dispose(): void {
    this.#isOver = true;
    clearTimeout(this.#next);
    // Volumes grow: nobody is to be shown an old size.
    sizes = new Map();
  }

  async #repeat(): Promise<void> {
    try {
      await this.fetchVolumeUsage();
    } catch (error: unknown) {
      console.error('Failed to measure the volumes again', error);
    }
  }
}

async function listVolumes(withSizes: boolean): Promise<VolumeInfoUI[]> {
  const lists = await window.listVolumes(withSizes);
  return lists.flatMap(({ Volumes }) => Volumes).map(volume => volumeUtils.toVolumeInfoUI(volume));
}

function keyOf({ engineId, name }: Pick<VolumeInfoUI, 'engineId' | 'name'>): string {
  return [engineId, name].join('\n');
}
