import { clearContainerActionInProgress, updateContainerStatus } from '../stores/containersInfos.ts';
import type { ComposeInfoUI } from './ComposeInfoUI.ts';
import { composeProjectLabel } from './composeProjectLabel.ts';

/**
 * Runs an operation on all containers of a compose group, which show the status meanwhile.
 * @param onUpdate gets the group as it stands at each step
 */
export async function runComposeAction(
  compose: ComposeInfoUI,
  status: string,
  operation: (engineId: string, label: string, value: string) => Promise<void>,
  onUpdate: (compose: ComposeInfoUI) => void,
): Promise<void> {
  const { engineId, name, containers } = compose;
  for (const { id } of containers) updateContainerStatus(engineId, id, status);
  onUpdate({ ...compose, status, actionInProgress: true, actionError: '' });
  try {
    await operation(engineId, composeProjectLabel, name);
    for (const { id } of containers) clearContainerActionInProgress(engineId, id);
    onUpdate({ ...compose, status, actionInProgress: false, actionError: '' });
  } catch (error: unknown) {
    const actionError = String(error);
    // No event of the engine may follow that would bring their states back.
    for (const { id, state } of containers) updateContainerStatus(engineId, id, state, false, actionError);
    onUpdate({ ...compose, status: 'ERROR', actionInProgress: false, actionError });
  }
}
