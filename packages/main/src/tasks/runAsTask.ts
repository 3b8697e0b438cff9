import type { TaskItem, TaskOptions } from './TaskItem.ts';
import type { TaskManager } from './TaskManager.ts';

interface TaskRun<Result> extends TaskOptions {
  run(task: TaskItem): Promise<Result>;
  /** What the task manager says of a failure. */
  describe(error: unknown): string;
  /** Aborted, the operation was cancelled and has not failed. */
  signal?: AbortSignal;
}

/** Shows in the task manager how an operation is going. Fails as the operation does. */
export async function runAsTask<Result>(
  taskManager: Pick<TaskManager, 'createTask'>,
  { run, describe, signal, ...options }: TaskRun<Result>,
): Promise<Result> {
  const task = taskManager.createTask(options);
  try {
    const result = await run(task);
    // The operation may know better.
    if (task.status === 'in-progress') task.status = 'success';
    return result;
  } catch (error: unknown) {
    if (signal?.aborted) task.status = 'canceled';
    else task.error = describe(error);
    throw error;
  }
}
