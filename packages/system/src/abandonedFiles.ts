import { randomBytes } from 'node:crypto';
import { existsSync } from 'node:fs';
import { lstat, readdir, realpath, rm } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';

/** Users have files with numbers and words of their own in the name. */
const TEMPORARY_NAME = /\.velkor-tmp-(\d+)-[0-9a-f]{8}\w*$/;

/**
 * A name for what this process needs only for a moment, such as the content of a file before it takes the file's name. By it, and
 * by no other name, what a killed process has left behind is known.
 */
export function temporaryPath(path: string): string {
  return `${path}.velkor-tmp-${process.pid}-${randomBytes(4).toString('hex')}`;
}

/**
 * Removes the unfinished contents of a file, which may not exist, whose processes have been killed. It never rejects: what can't
 * be removed is left to the next time.
 */
export async function removeAbandonedFiles(file: string): Promise<void> {
  // Written anew, a file stays where a link leads to.
  const target = await realpath(file).catch(() => file);
  await removeAbandoned(dirname(target), name => name.replace(TEMPORARY_NAME, '') === basename(target));
}

/** The same for all that is in a folder for temporary things, and for folders there. */
export async function removeAbandonedFolders(temporaryFolder: string): Promise<void> {
  await removeAbandoned(temporaryFolder, () => true, { recursive: true });
}

async function removeAbandoned(
  folder: string,
  isMeant: (name: string) => boolean,
  options?: { recursive: boolean },
): Promise<void> {
  if (!existsSync(folder)) return;
  try {
    for (const name of await readdir(folder)) {
      const path = join(folder, name);
      if (isMeant(name) && (await isAbandoned(path))) await rm(path, { ...options, force: true });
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
