/** Makes a name or id safe for an address. The signs that image names are made of stay as they are. */
export function encodeName(name: string): string {
  return encodeURIComponent(name).replace(/%(2F|3A|40)/g, decodeURIComponent);
}
