import { chmod } from 'node:fs/promises';
import writeFileAtomic from 'write-file-atomic';

interface ReplaceFileOptions {
  encoding?: BufferEncoding;
  /** For an existing file too, which otherwise keeps its permissions. */
  mode?: number;
}

/**
 * Writes a user's file whole or not at all, since other programs may read it at any time. An existing file keeps its
 * permissions and its owner, and stays where a symbolic link leads to; a new one is readable by the owner only.
 */
export async function replaceFile(
  path: string,
  content: string | Buffer,
  options: ReplaceFileOptions = {},
): Promise<void> {
  await writeFileAtomic(path, content, { ...options, tmpfileCreated: file => chmod(file, 0o600) });
}
