/*
 * Runs a download as a task that shows its percentage and can be cancelled. Each run gets a
 * cancellation token of its own, and the signal derived from it goes both to the task and, through
 * the reporter, to the download. Progress flows back the other way, from the reporter into the
 * task.
 */
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { inject, injectable } from 'inversify';
import { CancellationTokenRegistry } from '../../tasks/CancellationTokenRegistry.ts';
import { cancellableBy } from '../../tasks/cancellableBy.ts';
import { runAsTask } from '../../tasks/runAsTask.ts';
import { TaskManager } from '../../tasks/TaskManager.ts';
import type { DownloadReporter } from './DownloadReporter.ts';

/** Shows in the task manager how far downloads of extensions are, and lets the user cancel them there. */
@injectable()
export class DownloadTasks {
  constructor(
    @inject(TaskManager) private readonly taskManager: Pick<TaskManager, 'createTask'>,
    @inject(CancellationTokenRegistry) private readonly cancellationTokenRegistry: CancellationTokenRegistry,
  ) {}

  run<Result>(
    title: string,
    log: DownloadReporter['log'],
    download: (reporter: DownloadReporter) => Promise<Result>,
  ): Promise<Result> {
    const tokenId = this.cancellationTokenRegistry.createCancellationTokenSource();
    const { signal, taskOptions } = cancellableBy(this.cancellationTokenRegistry, tokenId);
    return runAsTask(this.taskManager, {
      ...taskOptions,
      title,
      signal,
      describe: messageOf,
      run: async task => {
        const progress = (percentage: number): void => {
          task.progress = percentage;
        };
        try {
          return await download({ log, progress, signal });
        } catch (cause: unknown) {
          // The signal decides, not the kind of error: whatever a download fails with after a
          // cancellation is reported as cancelled, and the original error is kept as the cause.
          throw signal?.aborted ? new Error(`${title} was cancelled`, { cause }) : cause;
        }
      },
    });
  }
}
