import { mkdtemp, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { getTempDir } from './getTempDir.ts';

/** Gives the work a folder of its own, which is gone after it. */
export async function withTemporaryFolder<Result>(
  prefix: string,
  work: (folder: string) => Promise<Result>,
): Promise<Result> {
  const folder = await mkdtemp(join(await getTempDir(), prefix));
  try {
    return await work(folder);
  } finally {
    await rm(folder, { recursive: true, force: true });
  }
}
