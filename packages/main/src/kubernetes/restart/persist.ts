import { setTimeout as sleep } from 'node:timers/promises';
import { ClusterError } from '../client/ClusterError.ts';

const PAUSES = [1000, 2000, 4000, 8000, 16_000, 32_000, 32_000];
/** Conflicts, and requests to come back later. */
const PASSING = [409, 429];

/** Does what must not be left undone: tries again until the cluster has done it or has refused it for good. */
export async function persist<Result>(act: () => Promise<Result>): Promise<Result> {
  for (const pause of PAUSES) {
    try {
      return await act();
    } catch (error: unknown) {
      if (isFinal(error)) throw error;
      await sleep(pause);
    }
  }
  return act();
}

function isFinal(error: unknown): boolean {
  if (!(error instanceof ClusterError) || error.status === undefined) return false;
  // For a moment, a quota still counts what is gone.
  return error.status < 500 && !PASSING.includes(error.status) && !error.message.includes('exceeded quota');
}
