/** Writes a word so that a Unix shell reads it as this one word, whatever characters it has. */
export function quoteForShell(word: string): string {
  if (!word) return "''";
  // A backslash before a line's end would join the lines.
  return word.replaceAll(/[^\p{L}\p{N}_@%+=:,./\n-]/gu, '\\$&').replaceAll('\n', "'\n'");
}
