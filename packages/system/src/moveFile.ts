import { rename } from 'node:fs/promises';
import { whenFree } from './whenFree.ts';

/**
 * Gives a file or folder another name as soon as nobody has it open, and answers whether it did.
 *
 * @param isWanted is asked before each attempt, since those others may have changed something
 */
export function moveFile(
  path: string,
  target: string,
  isWanted: () => Promise<boolean> = async () => true,
): Promise<boolean> {
  return whenFree(async () => {
    if (!(await isWanted())) return false;
    await rename(path, target);
    return true;
  });
}
