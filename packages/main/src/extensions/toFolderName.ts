import { toRepository } from './toRepository.ts';

/** The name of the folder in which an extension is installed: its image's repository, letters and digits only. */
export function toFolderName(imageReference: string): string {
  const name = toRepository(imageReference).replaceAll(/[^A-Za-z0-9]/g, '');
  if (name) return name;
  throw new Error(`Invalid image name ${imageReference}. Please provide a valid image name.`);
}
