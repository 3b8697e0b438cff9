import { createReadStream } from 'node:fs';
import { lstat, readFile, readlink } from 'node:fs/promises';
import { join, sep } from 'node:path';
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
    const found = await lstat(location, { bigint: true }).catch((error: unknown) => {
      // Other programs' temporary files come and go.
      if (errorCode(error) !== 'ENOENT') throw error;
    });
    const isLink = found?.isSymbolicLink();
    if (!found || !(found.isFile() || found.isDirectory() || isLink)) {
      console.warn(`Left out of the build: ${location} has gone, or is neither a file nor a folder`);
      return undefined;
    }
    return {
      path,
      // Windows doesn't know which files are programs: in a container, none could be run.
      mode: process.platform === 'win32' ? Number(found.mode) | 0o755 : Number(found.mode),
      size: found.isFile() ? Number(found.size) : 0,
      modified: found.mtimeNs,
      target: isLink ? (await readlink(location)).replaceAll(sep, '/') : undefined,
      read: async () =>
        found.size <= PIECE_SIZE ? [await readFile(location, { signal })] : readInPieces(location, signal),
    };
  };
  for await (const file of mapAhead(paths, describe)) if (file) yield file;
}

/** Opens the file once a piece is wanted. */
async function* readInPieces(path: string, signal: AbortSignal | undefined): AsyncGenerator<Uint8Array> {
  yield* createReadStream(path, { highWaterMark: PIECE_SIZE, signal });
}
