import {
  clearContainerActionInProgress,
  setContainerActionError,
  updateContainerStatus,
} from '../stores/containersInfos.ts';

/** Runs an operation on a container, whose record shows the state meanwhile and afterwards a failure. */
export async function runContainerAction(
  { engineId, id }: { engineId: string; id: string },
  state: string,
  operation: (engineId: string, id: string) => Promise<unknown>,
): Promise<void> {
  updateContainerStatus(engineId, id, state);
  try {
    await operation(engineId, id);
  } catch (error: unknown) {
    setContainerActionError(engineId, id, String(error));
  } finally {
    clearContainerActionInProgress(engineId, id);
  }
}
