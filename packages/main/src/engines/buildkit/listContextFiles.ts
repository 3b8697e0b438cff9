import { createReadStream } from 'node:fs';
import { lstat, readFile, readlink } from 'node:fs/promises';
import { join, sep } from 'node:path';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { mapAhead } from '../../async/mapAhead.ts';
import { errorCode } from '../../errors/errorCode.ts';
import type { SentFile } from './sendFiles.ts';

/** Engines take no much larger messages. */
const PIECE_SIZE = 1024 * 1024;

/** What is at these paths in a folder, as a builder wants to know it. */
export async function* listContextFiles(
  folder: string,
  paths: Iterable<string> | AsyncIterable<string>,
  signal?: AbortSignal,
): AsyncGenerator<SentFile> {
  const describe = async (path: string): Promise<SentFile | undefined> => {
    const location = join(folder, path);
    const found = await lstat(location, { bigint: true }).catch(passOverGone);
    if (!found) return undefined;
    const isLink = found.isSymbolicLink();
    if (!(found.isFile() || found.isDirectory() || isLink)) {
      console.warn(`Left out of the build: ${location} is neither a file nor a folder`);
      return undefined;
    }
    return {
      path,
      // Windows has no such permissions: in a container, none could be run, and everybody could write all.
      mode: process.platform === 'win32' ? (Number(found.mode) & ~0o777) | 0o755 : Number(found.mode),
      size: found.isFile() ? Number(found.size) : 0,
      modified: found.mtimeNs,
      target: isLink ? (await readlink(location)).replaceAll(sep, '/') : undefined,
      read: async () => {
        // What a link leads to may lie outside of the folder, and is nothing for the engine.
        if (!found.isFile()) return [];
        if (found.size > PIECE_SIZE) return readInPieces(location, signal);
        const content = await readFile(location, { signal }).catch(passOverGone);
        return content ? [content] : [];
      },
    };
  };
  for await (const file of mapAhead(paths, describe)) if (file) yield file;
}

/** Opens the file once a piece is wanted. */
async function* readInPieces(path: string, signal: AbortSignal | undefined): AsyncGenerator<Uint8Array> {
  try {
    yield* createReadStream(path, { highWaterMark: PIECE_SIZE, signal });
  } catch (error: unknown) {
    passOverGone(error);
  }
}

/** Other programs' temporary files come and go while a folder is being read. One that has been named stays empty. */
function passOverGone(error: unknown): undefined {
  if (errorCode(error) !== 'ENOENT') throw error;
  console.warn('Gone during the build:', messageOf(error));
}
