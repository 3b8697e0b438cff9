import type { CancellationTokenRegistry } from './CancellationTokenRegistry.ts';
import { createAbortControllerOnCancellationToken } from './createAbortControllerOnCancellationToken.ts';
import type { TaskOptions } from './TaskItem.ts';

interface Cancellation {
  abortController: AbortController | undefined;
  signal: AbortSignal | undefined;
  /** Lets the task manager cancel it too. */
  taskOptions: Pick<TaskOptions, 'cancellable' | 'cancellationTokenSourceId'>;
}

/** What an operation needs to be cancelled by the page's token; without one it can't be. */
export function cancellableBy(
  cancellationTokenRegistry: CancellationTokenRegistry,
  cancellationTokenSourceId: number | undefined,
): Cancellation {
  const abortController = createAbortControllerOnCancellationToken(
    cancellationTokenRegistry,
    cancellationTokenSourceId,
  );
  return {
    abortController,
    signal: abortController?.signal,
    taskOptions: { cancellable: cancellationTokenSourceId !== undefined, cancellationTokenSourceId },
  };
}
