/*
 * Runs a pull under a task and passes its failure on to the caller.
 */
import type { TaskOptions } from '../tasks/TaskItem.ts';
import type { TaskManager } from '../tasks/TaskManager.ts';

/** Shows in the task manager how a pull is going. */
export async function pullInTask(
  taskManager: Pick<TaskManager, 'createTask'>,
  imageName: string,
  options: TaskOptions,
  pull: () => Promise<void>,
  signal?: AbortSignal,
): Promise<void> {
  // The options come last, so a title in them replaces this one.
  const task = taskManager.createTask({ title: `Pulling ${imageName}`, ...options });
  try {
    await pull();
    task.status = 'success';
  } catch (error: unknown) {
    // The signal decides, not the kind of error: any failure after an abort counts as canceled.
    if (signal?.aborted) task.status = 'canceled';
    else task.error = `Something went wrong while trying to pull ${imageName}: ${error};`;
    throw error;
  }
}
