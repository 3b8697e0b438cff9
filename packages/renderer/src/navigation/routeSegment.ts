/** Any text as one segment of a route. The colons of image ids and the ends of Base64 texts mean nothing there, and stay. */
export function encodeSegment(text: string): string {
  return encodeURIComponent(text).replace(/%3[AD]/g, decodeURIComponent);
}

/** A segment that isn't valid percent-encoding was never encoded: it is taken as it is. */
export function decodeSegment(segment: string): string {
  try {
    return decodeURIComponent(segment);
  } catch {
    return segment;
  }
}
