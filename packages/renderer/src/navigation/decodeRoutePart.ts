/** Signs that mean something in an address, such as a slash, stay encoded. */
export function decodeUri(part: string): string {
  return decode(part, decodeURI);
}

export function decodeUriComponent(part: string): string {
  return decode(part, decodeURIComponent);
}

/** A part that isn't valid percent-encoding was never encoded: it is taken as it is. */
function decode(part: string, decoder: (text: string) => string): string {
  try {
    return decoder(part);
  } catch {
    return part;
  }
}
