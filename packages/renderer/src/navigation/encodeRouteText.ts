/** A text that may be anything, such as a path, in the Base64 form that some routes have for it. */
export function encodeRouteText(text: string): string {
  return btoa(String.fromCodePoint(...new TextEncoder().encode(text)));
}

export function decodeRouteText(base64: string): string {
  return new TextDecoder().decode(Uint8Array.from(atob(base64), byte => byte.charCodeAt(0)));
}
