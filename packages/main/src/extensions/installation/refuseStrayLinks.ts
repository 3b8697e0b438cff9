import { readdir, readlink, realpath } from 'node:fs/promises';
import { dirname, join, resolve } from 'node:path';
import { isInside } from '../../files/isInside.ts';

/** Fails when a link in the folder leads out of it. One that leads nowhere does no harm. */
export async function refuseStrayLinks(folder: string): Promise<void> {
  const root = await realpath(folder);
  const entries = await readdir(root, { recursive: true, withFileTypes: true });
  for (const link of entries.filter(entry => entry.isSymbolicLink())) {
    const path = join(link.parentPath, link.name);
    const target = await realpath(path).catch(async () => resolve(dirname(path), await readlink(path)));
    if (target !== root && !isInside(root, target)) {
      throw new Error(`Malformed extension: the link ${link.name} leads out of it`);
    }
  }
}
