import { existsSync } from 'node:fs';
import { mkdir, mkdtemp, readdir, rm } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { moveFile } from '@velkor-desktop/system/moveFile';
import { errorCode } from '../../errors/errorCode.ts';

const PREFIX = '.installing-';
/** Holds the extension that the new one replaces, under the name of its folder. */
const FORMER = 'former';

/**
 * A private folder among the installed extensions, in which a new one is unpacked and checked. From there it gets to its place
 * in one step. A process that is killed leaves nothing that `endInterruptedInstallations` doesn't put right.
 */
export class InstallationFolder {
  /** For the files of the image. */
  readonly image: string;

  readonly #path: string;

  private constructor(path: string) {
    this.#path = path;
    this.image = join(path, 'image');
  }

  static async create(plugins: string): Promise<InstallationFolder> {
    return new InstallationFolder(await mkdtemp(join(plugins, PREFIX)));
  }

  /** What was in the place is kept until `dispose`. The returned function brings it back. */
  async putInPlace(folder: string, place: string): Promise<() => Promise<void>> {
    const former = join(this.#path, FORMER, basename(place));
    const hasFormer = existsSync(place);
    if (hasFormer) {
      await mkdir(join(this.#path, FORMER), { recursive: true });
      await moveFile(place, former);
    }
    const bringBack = async (): Promise<void> => {
      if (hasFormer) await moveFile(former, place);
    };
    try {
      await moveFile(folder, place);
    } catch (error: unknown) {
      await bringBack();
      throw error;
    }
    return async () => {
      await moveFile(place, folder);
      await bringBack();
    };
  }

  /** The new extension is in its place, or there is none to come. */
  async dispose(): Promise<void> {
    await cleanUp(this.#path);
  }
}

/**
 * Removes an installed extension whole or not at all: Windows deletes no file that is in use, and half an extension would be left.
 * Of a link, only the link goes.
 */
export async function removeInstallation(place: string): Promise<void> {
  const folder = await InstallationFolder.create(dirname(place));
  try {
    await moveFile(place, folder.image);
  } catch (error: unknown) {
    // The user may have deleted it.
    if (errorCode(error) !== 'ENOENT') throw error;
  } finally {
    await folder.dispose();
  }
}

/** Brings back the extensions that a killed process was replacing, and deletes what it had unpacked. */
export async function endInterruptedInstallations(plugins: string): Promise<void> {
  for (const name of await readdir(plugins)) {
    if (name.startsWith(PREFIX)) await cleanUp(join(plugins, name));
  }
}

/** What can't be done now is left to the next start. */
async function cleanUp(path: string): Promise<void> {
  try {
    const former = join(path, FORMER);
    if (existsSync(former)) {
      for (const name of await readdir(former)) {
        const place = join(dirname(path), name);
        if (!existsSync(place)) await moveFile(join(former, name), place);
      }
      // Otherwise, should deleting fail, an extension that the user removes in the meantime would come back.
      await moveFile(former, join(path, 'replaced'));
    }
    await rm(path, { recursive: true, force: true });
  } catch (error: unknown) {
    console.error(`Unable to remove the temporary folder ${path}`, error);
  }
}
