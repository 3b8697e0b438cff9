import { rename } from 'node:fs/promises';
import { setTimeout as delay } from 'node:timers/promises';

/** How Windows refuses while somebody has the file open, or one that is in the folder. */
const IN_USE = ['EACCES', 'EBUSY', 'EPERM'];
const PATIENCE = 10_000;
const PAUSE = 50;

/**
 * Gives a file or folder another name, and answers whether it did. On Windows it waits for others who have it open, as virus
 * scanners do with all that is new.
 *
 * @param isWanted is asked before each attempt, since those others may have changed something
 */
export async function moveFile(
  path: string,
  target: string,
  isWanted: () => Promise<boolean> = async () => true,
): Promise<boolean> {
  const deadline = performance.now() + PATIENCE;
  while (await isWanted()) {
    try {
      await rename(path, target);
      return true;
    } catch (error: unknown) {
      const code = error instanceof Error && 'code' in error ? String(error.code) : '';
      const isInUse = process.platform === 'win32' && IN_USE.includes(code);
      if (!isInUse || performance.now() > deadline) throw error;
      await delay(PAUSE);
    }
  }
  return false;
}
