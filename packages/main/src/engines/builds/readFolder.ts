import type { Dirent } from 'node:fs';
import { readdir } from 'node:fs/promises';
import { errorCode } from '../../errors/errorCode.ts';

/**
 * What is in a folder, with the bytes of the names. One that was found in another may have gone since, as dev servers' do all the
 * time: it is an empty one.
 */
export async function readFolder(folder: string, wasFound: boolean): Promise<Dirent<Buffer>[]> {
  try {
    return await readdir(folder, { withFileTypes: true, encoding: 'buffer' });
  } catch (error: unknown) {
    if (!wasFound || errorCode(error) !== 'ENOENT') throw error;
    return [];
  }
}
