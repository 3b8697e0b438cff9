/**
 * An image's name without the tag or digest. Only what follows the last slash can hold a tag; a colon before it is followed by the
 * registry's port.
 */
export function toRepository(imageReference: string): string {
  return imageReference
    .trim()
    .replace(/@[^/]*$/, '')
    .replace(/:[^/]*$/, '');
}
