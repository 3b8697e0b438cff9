import { networksStore } from '../stores/networksListInfo.ts';
import type { NetworkInfoUI } from './NetworkInfoUI.ts';

/** Answers with the failure, if there was one. */
export function removeNetwork({ engineId, id }: NetworkInfoUI): Promise<Error | undefined> {
  return networksStore.run({ engineId, id }, 'DELETING', () => window.removeNetwork(engineId, id));
}
