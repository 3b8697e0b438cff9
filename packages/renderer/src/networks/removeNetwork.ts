import type { NetworkInfoUI } from './NetworkInfoUI.ts';
import { networksStore } from './networksListInfo.ts';

/** Answers with the failure, if there was one. */
export function removeNetwork({ engineId, id }: NetworkInfoUI): Promise<Error | undefined> {
  return networksStore.run({ engineId, id }, 'DELETING', () => window.removeNetwork(engineId, id));
}
