import { clearPodActionInProgress, setPodActionError, updatePodStatus } from '../stores/podsInfos.ts';

/** Runs an operation on a pod, whose record shows the status meanwhile and afterwards a failure. */
export async function runPodAction(
  { engineId, id }: { engineId: string; id: string },
  status: string,
  operation: (engineId: string, id: string) => Promise<unknown>,
): Promise<void> {
  updatePodStatus(engineId, id, status);
  try {
    await operation(engineId, id);
  } catch (error: unknown) {
    setPodActionError(engineId, id, String(error));
  } finally {
    clearPodActionInProgress(engineId, id);
  }
}
