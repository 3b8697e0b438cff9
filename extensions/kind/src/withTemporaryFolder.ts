import { mkdtemp } from 'node:fs/promises';
import { join } from 'node:path';
import { temporaryPath } from '@velkor-desktop/system/abandonedFiles';
import { removeFolder } from '@velkor-desktop/system/removeFolder';
import { getTempDir } from './getTempDir.ts';

/** Gives the work a folder of its own, which is gone after it. */
export async function withTemporaryFolder<Result>(
  name: string,
  work: (folder: string) => Promise<Result>,
): Promise<Result> {
  const folder = await mkdtemp(temporaryPath(join(await getTempDir(), name)));
  try {
    return await work(folder);
  } finally {
    await removeFolder(folder);
  }
}
