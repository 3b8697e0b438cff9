import { randomUUID } from 'node:crypto';
import { chmod, realpath, rename, rm, stat, writeFile } from 'node:fs/promises';

/**
 * Writes a file whole or not at all, since other programs may read it at any time. An existing file keeps its permissions
 * and stays where a symbolic link leads to; a new one is readable by the owner only.
 */
export async function replaceFile(path: string, content: string): Promise<void> {
  const target = await realpath(path).catch(() => path);
  const mode = await stat(target).then(
    stats => stats.mode & 0o777,
    () => 0o600,
  );
  const temporaryPath = `${target}.tmp-${randomUUID()}`;
  try {
    // Flushed before the rename, lest a power cut leave an empty file under the final name.
    await writeFile(temporaryPath, content, { mode: 0o600, flush: true });
    await chmod(temporaryPath, mode);
    await rename(temporaryPath, target);
  } catch (error: unknown) {
    await rm(temporaryPath, { force: true });
    throw error;
  }
}
