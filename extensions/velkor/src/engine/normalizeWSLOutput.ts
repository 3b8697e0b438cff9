/** WSL writes UTF-16 at times. Read as UTF-8, such a text has a NUL behind each character. */
export function normalizeWSLOutput(output: string): string {
  return output.replaceAll('\0', '');
}
