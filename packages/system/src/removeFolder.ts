import { rm } from 'node:fs/promises';
import { whenFree } from './whenFree.ts';

/**
 * Removes a folder with all that is in it, if it is there, as soon as nobody has any of it open. The attempts that Node.js can
 * make itself multiply with each folder on the way to such a file: to hours.
 */
export function removeFolder(path: string): Promise<void> {
  return whenFree(() => rm(path, { recursive: true, force: true }));
}
