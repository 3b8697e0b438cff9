/**
 * The name of the folder in which an extension is installed: its image's without the tag or digest, letters and digits
 * only. Only what follows the last slash can hold a tag; a colon before it is followed by the registry's port.
 */
export function toFolderName(imageReference: string): string {
  const withoutTag = imageReference
    .trim()
    .replace(/@[^/]*$/, '')
    .replace(/:[^/]*$/, '');
  const name = withoutTag.replaceAll(/[^A-Za-z0-9]/g, '');
  if (name) return name;
  throw new Error(`Invalid image name ${imageReference}. Please provide a valid image name.`);
}
