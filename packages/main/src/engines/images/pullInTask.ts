/*
 * Wraps a pull into a task, handing the work, the abort signal and the wording of a failure to
 * runAsTask.
 */
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { runAsTask } from '../../tasks/runAsTask.ts';
import type { TaskOptions } from '../../tasks/TaskItem.ts';
import type { TaskManager } from '../../tasks/TaskManager.ts';

/** Shows in the task manager how a pull is going. */
export function pullInTask(
  taskManager: Pick<TaskManager, 'createTask'>,
  imageName: string,
  options: TaskOptions,
  pull: () => Promise<void>,
  signal?: AbortSignal,
): Promise<void> {
  // A title among the options replaces this one, while run, describe and signal stay as set here.
  return runAsTask(taskManager, {
    title: `Pulling ${imageName}`,
    ...options,
    run: pull,
    describe: error => `Something went wrong while trying to pull ${imageName}: ${messageOf(error)};`,
    signal,
  });
}
