import { writeFile } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { withoutDefaultRegistry } from '@velkor-desktop/core-api/images/defaultRegistry';
import { readFileIfThere } from '@velkor-desktop/system/readFileIfThere';
import { toFolderName } from '../toFolderName.ts';
import { toRepository } from '../toRepository.ts';

/** Beside the extension's files: the repository of the image that they are from. */
const REPOSITORY_FILENAME = '.repository';

export async function noteOrigin(extensionPath: string, image: string): Promise<void> {
  await writeFile(join(extensionPath, REPOSITORY_FILENAME), toRepository(image));
}

/** Whether the extension was installed from an image of the same repository. */
export async function hasOrigin(extensionPath: string, image: string): Promise<boolean> {
  const origin = await readFileIfThere(join(extensionPath, REPOSITORY_FILENAME));
  // Of older installations only the folder's name tells.
  if (origin === undefined) return basename(extensionPath) === toFolderName(image);
  return withoutDefaultRegistry(origin) === withoutDefaultRegistry(toRepository(image));
}
