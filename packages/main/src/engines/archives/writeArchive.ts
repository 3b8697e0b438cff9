import { once } from 'node:events';
import { createWriteStream } from 'node:fs';
import { rm } from 'node:fs/promises';
import type { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';

/** Engines send small pieces, which a disk takes faster together. */
const WRITE_BUFFER = 4 * 1024 * 1024;

/** Leaves no half of an archive behind. */
export async function writeArchive(archive: Readable, path: string, signal?: AbortSignal): Promise<void> {
  const file = createWriteStream(path, { highWaterMark: WRITE_BUFFER });
  try {
    await once(file, 'open');
  } catch (error: unknown) {
    archive.destroy();
    throw error;
  }
  try {
    await pipeline(archive, file, { signal });
  } catch (error: unknown) {
    if (!file.closed) await once(file, 'close');
    await rm(path, { force: true });
    throw error;
  }
}
