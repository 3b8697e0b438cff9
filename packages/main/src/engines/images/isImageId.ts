/** Whether a reference is an image's id, whole or shortened, and not a name. */
export function isImageId(reference: string): boolean {
  return /^(sha256:)?[0-9a-f]{12,64}$/.test(reference);
}
