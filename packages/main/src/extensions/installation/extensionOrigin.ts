import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { readFileIfThere } from '@velkor-desktop/system/readFileIfThere';
import { toRepository } from '../toRepository.ts';

/** Beside the extension's files: the repository of the image that they are from. */
const REPOSITORY_FILENAME = '.repository';

export async function noteOrigin(extensionPath: string, image: string): Promise<void> {
  await writeFile(join(extensionPath, REPOSITORY_FILENAME), toRepository(image));
}

/** Whether the extension was installed from an image of the same repository. */
export async function hasOrigin(extensionPath: string, image: string): Promise<boolean> {
  return (await readFileIfThere(join(extensionPath, REPOSITORY_FILENAME))) === toRepository(image);
}
