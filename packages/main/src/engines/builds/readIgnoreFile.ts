import { statSync } from 'node:fs';
import { lstat, realpath } from 'node:fs/promises';
import { readFileIfThere } from '@velkor-desktop/system/readFileIfThere';
import { isInside } from '../../files/isInside.ts';

export interface IgnoreFile {
  /** What its owner keeps out of images. */
  patterns: string;
  /** What engines get as this file, and may put into the image. */
  content: string;
}

/** Reads a `.dockerignore`. Where it is a link out of the folder, its patterns count, but nobody else gets what is there. */
export async function readIgnoreFile(path: string, folder: string): Promise<IgnoreFile | undefined> {
  const found = statSync(path, { throwIfNoEntry: false });
  if (!found) return undefined;
  // Others, such as a device, may have no end.
  const patterns = (found.isFile() && (await readFileIfThere(path))) || '';
  const isLink = (await lstat(path)).isSymbolicLink();
  const leadsOut = isLink && !isInside(await realpath(folder), await realpath(path));
  return { patterns, content: leadsOut ? '' : patterns };
}
