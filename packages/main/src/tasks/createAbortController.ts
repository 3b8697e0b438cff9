import type { CancellationToken } from '@velkor-desktop/core-api/events/CancellationTokenSource';

/** An abort controller that the token aborts. */
export function createAbortController(token: CancellationToken | undefined): AbortController {
  const abortController = new AbortController();
  token?.onCancellationRequested(() => abortController.abort());
  return abortController;
}
