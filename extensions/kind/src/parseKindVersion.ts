const PREFIX = 'kind version ';

/** Reads what `kind --version` prints. */
export function parseKindVersion(output: string): string {
  if (!output.startsWith(PREFIX)) throw new Error('malformed kind output');
  return output.slice(PREFIX.length);
}
