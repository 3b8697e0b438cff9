/**
 * Extensions name an icon of their own as "${name}", which has a class on the page: "velkor-desktop-icon-name". Any other
 * text is an icon as it is.
 */
export function resolveIconReference(icon: string): string {
  return icon.replace(/\$\{(.*)\}/s, (_reference, name: string) => `velkor-desktop-icon-${name}`);
}
