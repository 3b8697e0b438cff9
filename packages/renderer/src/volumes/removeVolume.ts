import { volumesStore } from '../stores/volumeListInfos.ts';
import type { VolumeInfoUI } from './VolumeInfoUI.ts';

/** Answers with the failure, if there was one. */
export function removeVolume({ engineId, name }: VolumeInfoUI): Promise<Error | undefined> {
  return volumesStore.run({ engineId, name }, 'DELETING', () => window.removeVolume(engineId, name));
}
