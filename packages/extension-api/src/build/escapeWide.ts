/** All that doesn't fit into one byte. */
const WIDE = /[^\0-\xff]/g;

export function escapeWide(code: string): string {
  return code.replace(WIDE, character => `\\u${character.charCodeAt(0).toString(16).padStart(4, '0')}`);
}
