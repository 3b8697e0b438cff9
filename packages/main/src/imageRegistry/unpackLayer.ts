import { dirname, resolve } from 'node:path';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { extract, ReadEntry } from 'tar';
import { errorCode } from '../errors/errorCode.ts';
import { isInside } from '../files/isInside.ts';

export interface UnpackOptions {
  /** The image is made for containers: links that only work inside one, and devices, are left out. */
  isForContainers?: boolean;
}

/**
 * Unpacks a tar archive, compressed with gzip or not. Fails at an entry that would be written elsewhere, and at a link that
 * leads there. On Windows it passes over symbolic links.
 */
export async function unpackLayer(
  archive: string,
  folder: string,
  { isForContainers = false }: UnpackOptions = {},
): Promise<void> {
  let isEmpty = true;
  try {
    await extract({
      file: archive,
      cwd: folder,
      strict: true,
      // They are the user's files, whoever owned them where the image was built.
      preserveOwner: false,
      filter: (_path, entry) => !(entry instanceof ReadEntry) || isOfUseIn(folder, entry, isForContainers),
      onEntry: () => {
        isEmpty = false;
      },
    });
  } catch (error: unknown) {
    // A step of a build that changed no file leaves a layer without any entry.
    if (isEmpty && errorCode(error) === 'TAR_BAD_ARCHIVE') return;
    const entry = error instanceof Error && 'entry' in error ? error.entry : undefined;
    const name = entry instanceof ReadEntry ? ` ${entry.path}` : '';
    const reason = messageOf(error).replace(/^TAR_\w+: /, '');
    throw new Error(`Unable to unpack${name} from the image: ${reason}`, { cause: error });
  }
}

function isOfUseIn(
  folder: string,
  { type, path, linkpath = '' }: ReadEntry,
  isForContainers: boolean,
): boolean {
  // Windows lets hardly anybody make them.
  if (type === 'SymbolicLink' && process.platform === 'win32') return false;
  if (!isForContainers) return true;
  if (type === 'SymbolicLink') return isInside(folder, resolve(folder, dirname(path), linkpath));
  return ['File', 'OldFile', 'ContiguousFile', 'Directory', 'Link'].includes(type);
}
