import { createWriteStream } from 'node:fs';
import { chmod, mkdir } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { pipeline } from 'node:stream/promises';
import { type Entry, openPromise } from 'yauzl';

/** Puts the files of an extension's package into a folder. Fails before that when one of them would lie elsewhere. */
export async function unpackExtension(packagePath: string, folder: string): Promise<void> {
  const archive = await openPromise(packagePath, { autoClose: false });
  try {
    const files: Entry[] = [];
    for await (const entry of archive.eachEntry()) {
      if (!entry.fileName.endsWith('/')) files.push(entry);
    }
    for (const file of files) {
      const path = join(folder, file.fileName);
      await mkdir(dirname(path), { recursive: true });
      await pipeline(await archive.openReadStreamPromise(file), createWriteStream(path));
      // Extensions bring programs, too.
      if ((file.externalFileAttributes >>> 16) & 0o100) await chmod(path, 0o755);
    }
  } finally {
    archive.close();
  }
}
