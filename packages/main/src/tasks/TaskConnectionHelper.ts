import type { CancellationToken } from '@velkor-desktop/core-api/events/CancellationTokenSource';
import type { LogHandler } from '../ipc/getLogHandler.ts';
import type { CancellationTokenRegistry } from './CancellationTokenRegistry.ts';
import { cancellableBy } from './cancellableBy.ts';
import { runAsTask } from './runAsTask.ts';
import type { TaskManager } from './TaskManager.ts';

interface ConnectionTaskRequest {
  /** What the operation writes goes here, and at last its failure. */
  logger: LogHandler;
  /** The page's token source. */
  tokenId?: number;
  title: string;
  /** Labels the task's action, which navigates; "Open task" when not given. */
  actionName?: string;
  navigateToTask(): Promise<void>;
  execute(logger: LogHandler, token?: CancellationToken): Promise<void>;
  executeErrorMsg(error: unknown): string;
}

/** Runs an operation on a connection as a task, whose log the page can follow. */
export class TaskConnectionHelper {
  constructor(
    private readonly cancellationTokenRegistry: CancellationTokenRegistry,
    private readonly taskManager: TaskManager,
  ) {}

  async withTask(request: ConnectionTaskRequest): Promise<void> {
    const {
      logger,
      tokenId,
      title,
      actionName = 'Open task',
      navigateToTask,
      execute,
      executeErrorMsg,
    } = request;
    const token = this.cancellationTokenRegistry.getToken(tokenId);
    const { signal, taskOptions } = cancellableBy(this.cancellationTokenRegistry, tokenId);
    try {
      await runAsTask(this.taskManager, {
        title,
        action: {
          name: actionName,
          execute: () => navigateToTask().catch((error: unknown) => console.error(error)),
        },
        run: () => execute(logger, token),
        describe: executeErrorMsg,
        signal,
        ...taskOptions,
      });
    } catch (error: unknown) {
      logger.error(error);
      throw error;
    } finally {
      logger.onEnd();
    }
  }
}
