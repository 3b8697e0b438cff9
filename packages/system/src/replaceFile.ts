import { access, chmod, constants, open, realpath, rm, stat, writeFile } from 'node:fs/promises';
import { temporaryPath } from './abandonedFiles.ts';
import { moveFile } from './moveFile.ts';

export interface ReplaceFileOptions {
  encoding?: BufferEncoding;
  /** For an existing file too, which otherwise keeps its permissions. */
  mode?: number;
  /** Asked at last, since a busy disk takes its time. Otherwise the file stays as it is. */
  isCurrent?(): Promise<boolean>;
}

/**
 * Writes a user's file whole or not at all, since other programs may read it at any time. An existing file keeps its
 * permissions and its owner, and stays where a symbolic link leads to; a new one is readable by the owner only. One that is
 * write-protected is refused. Answers whether it was written.
 *
 * The well-known libraries for this take a file for written of which the disk had room for a part.
 */
export async function replaceFile(
  path: string,
  content: string | Buffer,
  { encoding, mode, isCurrent }: ReplaceFileOptions = {},
): Promise<boolean> {
  const target = await realpath(path).catch(() => path);
  const former = await stat(target).catch(() => undefined);
  // Where the folder is the user's, a file that is not could be replaced all the same.
  if (former) await access(target, constants.W_OK);
  const temporary = temporaryPath(target);
  let permissions = mode ?? former?.mode ?? 0o600;
  let keepsOwner = true;
  try {
    const file = await open(temporary, 'wx', 0o600);
    try {
      await file.writeFile(content, encoding);
      if (former) {
        try {
          await file.chown(former.uid, former.gid);
        } catch {
          keepsOwner = (await file.stat()).uid === former.uid;
          // Its group isn't one of the user's. The one that it gets instead may do no more than everybody.
          permissions &= ~0o070 | ((permissions & 0o007) << 3);
        }
      }
      await file.chmod(permissions);
      await file.sync();
    } finally {
      await file.close();
    }
    if (keepsOwner) return await moveFile(temporary, target, isCurrent);
    // Only the system's administrator can give a file to somebody else, who would lose this one.
    if (isCurrent && !(await isCurrent())) return false;
    if (mode !== undefined) await chmod(target, mode);
    await writeFile(target, content, encoding);
    return true;
  } finally {
    await rm(temporary, { force: true });
  }
}
