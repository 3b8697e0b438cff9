import type { CancellationToken } from '@velkor-desktop/core-api/events/CancellationTokenSource';
import { raceWithEvent } from './raceWithEvent.ts';

/** Settles as the work does, or fails with the error that `onCancelled` gives as soon as the token is cancelled. */
export async function raceWithCancellation<Result>(
  work: PromiseLike<Result>,
  token: CancellationToken | undefined,
  onCancelled: () => Error,
): Promise<Result> {
  if (!token) return work;
  return raceWithEvent(work, listener => token.onCancellationRequested(listener), onCancelled);
}
