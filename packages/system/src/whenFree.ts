import { setTimeout as delay } from 'node:timers/promises';

/** How Windows refuses while somebody has the file open, or one that is in the folder. */
const IN_USE = ['EACCES', 'EBUSY', 'EPERM'];
const PATIENCE = 10_000;
const PAUSE = 50;

/**
 * Changes a file or folder. It waits for others who still write into a folder that goes, and on Windows for all who have a file
 * open, as virus scanners do with what is new.
 */
export async function whenFree<Result>(change: () => Promise<Result>): Promise<Result> {
  const deadline = performance.now() + PATIENCE;
  for (;;) {
    try {
      return await change();
    } catch (error: unknown) {
      const code = error instanceof Error && 'code' in error ? String(error.code) : '';
      const isInUse = code === 'ENOTEMPTY' || (process.platform === 'win32' && IN_USE.includes(code));
      if (!isInUse || performance.now() > deadline) throw error;
      await delay(PAUSE);
    }
  }
}
