const NON_ASCII = /[^\0-\x7f]/g;

export function escapeNonAscii(code: string): string {
  return code.replace(NON_ASCII, character => `\\u${character.charCodeAt(0).toString(16).padStart(4, '0')}`);
}
