import { setTimeout as sleep } from 'node:timers/promises';

/**
 * Does the work again and again until the signal ends it, with the pause between the end of one time and the beginning of the
 * next. The work tells of its own failures.
 */
export async function repeat(work: () => Promise<void>, pause: number, signal: AbortSignal): Promise<void> {
  while (!signal.aborted) {
    await work();
    // The signal ends the pause, too.
    await sleep(pause, undefined, { signal }).catch(() => undefined);
  }
}
