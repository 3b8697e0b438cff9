/*
 * Requests cancellation through the task's token id; without an id it does nothing, and failures
 * are only logged.
 */
import type { TaskInfo } from '@velkor-desktop/core-api/task-info';

export async function cancelTask({ name, cancellationTokenSourceId }: TaskInfo): Promise<void> {
  if (cancellationTokenSourceId === undefined) return;
  try {
    await window.cancelToken(cancellationTokenSourceId);
  } catch (error: unknown) {
    console.error(`Unable to cancel task ${name}`, error);
  }
}
