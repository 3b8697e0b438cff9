import { randomBytes } from 'node:crypto';
import { existsSync } from 'node:fs';
import { lstat, readdir, rm } from 'node:fs/promises';
import { join } from 'node:path';

const TEMPORARY_NAME = /\.velkor-(\d+)-\w+$/;

/**
 * The beginning of a name for what this process needs only for a moment; some random letters follow. By it, and by no other
 * name, what a killed process has left behind is known.
 */
export function temporaryPrefix(path: string): string {
  return `${path}.velkor-${process.pid}-`;
}

/** Where the content of a file is written before it takes the file's name. */
export function temporaryPath(path: string): string {
  return temporaryPrefix(path) + randomBytes(4).toString('hex');
}

/**
 * Removes from a folder, which may not exist, the user's temporary files and folders whose processes have been killed. It never
 * rejects: what can't be removed is left to the next start.
 */
export async function removeAbandonedFiles(folder: string): Promise<void> {
  if (!existsSync(folder)) return;
  try {
    for (const name of await readdir(folder)) {
      const path = join(folder, name);
      if (await isAbandoned(path)) await rm(path, { recursive: true, force: true });
    }
  } catch (error: unknown) {
    console.error(`Unable to remove what was left behind in ${folder}`, error);
  }
}

async function isAbandoned(path: string): Promise<boolean> {
  const processId = Number(TEMPORARY_NAME.exec(path)?.[1]);
  // In a sandbox, the application may have the same number at each start.
  if (!processId || (processId !== process.pid && isRunning(processId))) return false;
  // Somebody else may be cleaning up, too.
  const stats = await lstat(path).catch(() => undefined);
  if (!stats) return false;
  const isOwn = !process.getuid || process.getuid() === stats.uid;
  return isOwn && stats.mtimeMs < performance.timeOrigin;
}

function isRunning(processId: number): boolean {
  try {
    return process.kill(processId, 0);
  } catch (error: unknown) {
    // Another user's process may not be asked, but it is there.
    return error instanceof Error && 'code' in error && error.code === 'EPERM';
  }
}
