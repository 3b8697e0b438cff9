import { once } from 'node:events';
import { createWriteStream } from 'node:fs';
import { open, realpath, rm } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import type { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import { removeAbandonedFiles, temporaryPath } from '@velkor-desktop/system/abandonedFiles';
import { moveFile } from '@velkor-desktop/system/moveFile';
import { list } from 'tar';
import { errorCode } from '../../errors/errorCode.ts';

/** Engines send small pieces, which a disk takes faster together. */
const WRITE_BUFFER = 4 * 1024 * 1024;

/** What every whole tar archive ends with. */
const END = Buffer.alloc(1024);

/** The file has its name once it is whole. Until then an older one of that name stays as it is, and for good if this fails. */
export async function writeArchive(archive: Readable, path: string, signal?: AbortSignal): Promise<void> {
  let unfinished: string | undefined;
  try {
    const older = await findOlder(path);
    const target = older?.path ?? path;
    const beginning = join(dirname(target), 'unfinished-archive');
    // A killed process may have left a large part of another archive, whose name never comes again.
    await removeAbandonedFiles(beginning);
    unfinished = temporaryPath(beginning);
    const file = createWriteStream(unfinished, {
      flags: 'wx',
      mode: older?.mode,
      highWaterMark: WRITE_BUFFER,
      // Or a power failure could still take both.
      flush: older !== undefined,
    });
    await once(file, 'open');
    try {
      await pipeline(archive, file, { signal });
    } finally {
      if (!file.closed) await once(file, 'close');
    }
    await requireWhole(unfinished);
    await moveFile(unfinished, target);
  } catch (error: unknown) {
    archive.destroy();
    if (unfinished) await rm(unfinished, { force: true });
    throw error;
  }
}

/** An engine that fails in the middle, as when a file shrinks while it is read, ends its answer like any other. */
async function requireWhole(path: string): Promise<void> {
  let isWhole = await endsAsArchive(path);
  const onwarn = (code: string): void => {
    if (code === 'TAR_BAD_ARCHIVE') isWhole = false;
  };
  // A file that is cut off may end in the same way. Of each only the beginning is read.
  if (isWhole) await list({ file: path, onwarn });
  if (!isWhole) {
    throw new Error(
      'The engine broke off before the end of the archive. Files may have changed meanwhile; try again.',
    );
  }
}

async function endsAsArchive(path: string): Promise<boolean> {
  const file = await open(path);
  try {
    const end = Buffer.alloc(END.length);
    await file.read(end, 0, end.length, Math.max(0, (await file.stat()).size - end.length));
    return end.equals(END);
  } finally {
    await file.close();
  }
}

/** What may not be written, or is a folder, isn't replaced either. */
async function findOlder(path: string): Promise<{ path: string; mode: number } | undefined> {
  try {
    const file = await open(path, 'r+');
    try {
      return { path: await realpath(path), mode: (await file.stat()).mode };
    } finally {
      await file.close();
    }
  } catch (error: unknown) {
    if (errorCode(error) === 'ENOENT') return undefined;
    throw error;
  }
}
