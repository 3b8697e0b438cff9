import { mkdir, readFile } from 'node:fs/promises';
import { dirname } from 'node:path';
import { replaceFile } from '@velkor-desktop/system/replaceFile';

/** The file's text; none when there is no file. */
export async function readUserFile(path: string): Promise<string | undefined> {
  try {
    return await readFile(path, 'utf-8');
  } catch (error: unknown) {
    if (error instanceof Error && 'code' in error && error.code === 'ENOENT') return undefined;
    throw error;
  }
}

interface WriteOptions {
  mode?: number;
  /** Of the folders that are made for it. */
  folderMode?: number;
}

export async function writeUserFile(
  path: string,
  text: string,
  { mode, folderMode }: WriteOptions = {},
): Promise<void> {
  await mkdir(dirname(path), { recursive: true, mode: folderMode });
  await replaceFile(path, text, { mode });
}
