import { podsStore } from './podsInfos.ts';

/** Answers with the failure, if there was one. */
export function removePod({ engineId, id }: { engineId: string; id: string }): Promise<Error | undefined> {
  return podsStore.run({ engineId, id }, 'DELETING', () => window.removePod(engineId, id));
}
