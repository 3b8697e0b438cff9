/*
 * Runs an update of images as a task, then turns its results into the task's name and its status
 * or error. The results go back to the caller unchanged, failed ones included.
 */
import type { ImageUpdateResult } from '@velkor-desktop/core-api/image-update';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { runAsTask } from '../../tasks/runAsTask.ts';
import type { TaskOptions } from '../../tasks/TaskItem.ts';
import type { TaskManager } from '../../tasks/TaskManager.ts';

const LABELS = { updated: 'updated', normal: 'up to date', skipped: 'skipped', error: 'failed' } as const;

/** Shows in the task manager how an update is going, and what became of the images. */
export function updateInTask(
  taskManager: Pick<TaskManager, 'createTask'>,
  options: TaskOptions,
  update: () => Promise<ImageUpdateResult[]>,
  signal?: AbortSignal,
): Promise<ImageUpdateResult[]> {
  return runAsTask(taskManager, {
    ...options,
    run: async task => {
      const results = await update();
      task.name = `Image update: ${summarize(results) || 'No images updated'}`;
      const failures = results.filter(({ status }) => status === 'error');
      // The abort is looked at first, so a canceled task gets no list of failures, though its name
      // still counts them.
      if (signal?.aborted) task.status = 'canceled';
      else task.error = failures.map(({ imageRef, message }) => `${imageRef}: ${message}`).join('\n');
      return results;
    },
    describe: messageOf,
    signal,
  });
}

function summarize(results: ImageUpdateResult[]): string {
  // Follows the order of LABELS: two results updated and one with an error give '2 updated, 1
  // failed'. Without results the text is empty.
  return Object.entries(LABELS)
    .map(([status, label]) => ({ label, count: results.filter(result => result.status === status).length }))
    .filter(({ count }) => count > 0)
    .map(({ label, count }) => `${count} ${label}`)
    .join(', ');
}
