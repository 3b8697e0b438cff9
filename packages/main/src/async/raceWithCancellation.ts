import type { CancellationToken } from '@velkor-desktop/core-api/events/CancellationTokenSource';

/** Settles as the work does, or fails with the error that `onCancelled` gives as soon as the token is cancelled. */
export async function raceWithCancellation<Result>(
  work: PromiseLike<Result>,
  token: CancellationToken | undefined,
  onCancelled: () => Error,
): Promise<Result> {
  if (!token) return work;
  const cancelled = Promise.withResolvers<never>();
  const subscription = token.onCancellationRequested(() => cancelled.reject(onCancelled()));
  try {
    return await Promise.race([work, cancelled.promise]);
  } finally {
    subscription.dispose();
  }
}
