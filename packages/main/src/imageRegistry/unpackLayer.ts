import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { extract, ReadEntry } from 'tar';
import { errorCode } from '../errors/errorCode.ts';

/**
 * Unpacks a tar archive, compressed with gzip or not. Fails at an entry that would be written elsewhere, and at a link that
 * leads there.
 */
export async function unpackLayer(archive: string, folder: string): Promise<void> {
  let isEmpty = true;
  try {
    await extract({
      file: archive,
      cwd: folder,
      strict: true,
      // They are the user's files, whoever owned them where the image was built.
      preserveOwner: false,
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
