/** A text of any characters as one segment of a route: the Base64 form of its UTF-8 bytes. */
export function encodeRouteText(text: string): string {
  return escapeBase64(btoa(String.fromCodePoint(...new TextEncoder().encode(text))));
}

/** Base64 text has signs that mean something in an address. */
export function escapeBase64(base64: string): string {
  return base64.replace(/[+/]/g, encodeURIComponent);
}

/** Undoes `encodeRouteText`, also when the percent-encoding is undone already. */
export function decodeRouteText(segment: string): string {
  const bytes = atob(decodeURIComponent(segment));
  return new TextDecoder().decode(Uint8Array.from(bytes, byte => byte.charCodeAt(0)));
}
