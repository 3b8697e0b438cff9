/*
 * Runs a callback given by an extension and passes on its result or failure, while its reports
 * drive one of two displays. Work located on the app icon moves the main window's progress bar and
 * makes no task. Other work becomes a task whose name and progress follow the reports, and whose
 * token comes from the shared registry if the page may cancel it.
 */
import type { Progress, ProgressOptions } from '@velkor-desktop/api';
import { ProgressLocation } from '@velkor-desktop/api/constants';
import { failureOf } from '@velkor-desktop/core-api/bridge/envelope';
import {
  type CancellationToken,
  CancellationTokenSource,
} from '@velkor-desktop/core-api/events/CancellationTokenSource';
import type { Shell } from '@velkor-desktop/shell/Shell';
import { inject, injectable } from 'inversify';
import { requireDefined } from '../errors/requireDefined.ts';
import { ShellType } from '../host/ShellType.ts';
import { NavigationManager } from '../navigation/NavigationManager.ts';
import { findMainWindow } from '../window/findMainWindow.ts';
import { CancellationTokenRegistry } from './CancellationTokenRegistry.ts';
import { createAbortController } from './createAbortController.ts';
import { runAsTask } from './runAsTask.ts';
import type { TaskAction } from './TaskItem.ts';
import { TaskManager } from './TaskManager.ts';

type ProgressWork<Result> = (progress: Progress, token: CancellationToken) => Result | PromiseLike<Result>;

/** Runs work of extensions and shows how far it is. */
@injectable()
export class ProgressService {
  constructor(
    @inject(TaskManager) private readonly taskManager: TaskManager,
    @inject(NavigationManager)
    private readonly navigationManager: Pick<NavigationManager, 'hasRoute' | 'navigateToRoute'>,
    @inject(CancellationTokenRegistry) private readonly cancellationTokenRegistry: CancellationTokenRegistry,
    @inject(ShellType) private readonly shell: Pick<Shell, 'windows'>,
  ) {}

  withProgress<Result>(options: ProgressOptions, work: ProgressWork<Result>): Promise<Result> {
    return options.location === ProgressLocation.APP_ICON
      ? this.#runOnIcon(work)
      : this.#runAsTask(options, work);
  }

  async #runOnIcon<Result>(work: ProgressWork<Result>): Promise<Result> {
    const show = (progress: number): void => findMainWindow(this.shell)?.setProgressBar(progress);
    // The bar takes a fraction, so 40 becomes 0.4, and a report without an increment shows 0.01.
    // Without a main window nothing is shown, but the work goes on.
    const report: Progress['report'] = ({ increment = 1 }) => show(increment < 0 ? -1 : increment / 100);
    try {
      // The await keeps the finally block back until the work has settled; without it the bar
      // would vanish as soon as the work had started.
      return await work({ report }, new CancellationTokenSource().token);
    } finally {
      show(-1);
    }
  }

  async #runAsTask<Result>(
    { title, cancellable = false, details }: ProgressOptions,
    work: ProgressWork<Result>,
  ): Promise<Result> {
    // Registered only for cancellable work, since the task manager refuses an id without the flag,
    // and the flag without an id.
    const sourceId = cancellable ? this.cancellationTokenRegistry.createCancellationTokenSource() : undefined;
    const { token } = sourceId === undefined ? new CancellationTokenSource() : this.#sourceOf(sourceId);
    return runAsTask(this.taskManager, {
      title,
      action: details && this.#viewAction(details),
      cancellable,
      cancellationTokenSourceId: sourceId,
      signal: createAbortController(token).signal,
      // An empty text would not mark the task as failed, hence the fallback.
      describe: error => failureOf(error).message || 'Unknown error',
      run: async task => {
        const report: Progress['report'] = ({ message, increment }) => {
          if (message) task.name = message;
          // Set, not summed; 0 or a missing increment leaves the progress as it was.
          if (increment) task.progress = increment;
        };
        const result = await work({ report }, token);
        // Work may react to the cancellation by ending normally, and its result is still returned.
        if (token.isCancellationRequested) task.status = 'canceled';
        return result;
      },
    });
  }

  #sourceOf(id: number): CancellationTokenSource {
    const source = this.cancellationTokenRegistry.getCancellationTokenSource(id);
    return requireDefined(source, 'Failed to create CancellationTokenSource');
  }

  #viewAction({ routeId, routeArgs = [] }: NonNullable<ProgressOptions['details']>): TaskAction | undefined {
    // Looked up when the task is made, not when its button is pressed.
    if (this.navigationManager.hasRoute(routeId)) {
      return { name: 'View', execute: () => this.navigationManager.navigateToRoute(routeId, ...routeArgs) };
    }
    console.warn(`cannot created task action for unknown routeId ${routeId}`);
    return undefined;
  }
}
