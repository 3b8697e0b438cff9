import type { VolumeInfoUI } from './VolumeInfoUI.ts';
import { volumesStore } from './volumeListInfos.ts';

/** Answers with the failure, if there was one. */
export function removeVolume({ engineId, name }: VolumeInfoUI): Promise<Error | undefined> {
  return volumesStore.run({ engineId, name }, 'DELETING', () => window.removeVolume(engineId, name));
}
