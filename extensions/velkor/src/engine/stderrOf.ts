/** What the program that failed has written to its standard error; nothing when the error isn't about a program. */
export function stderrOf(error: unknown): string | undefined {
  if (typeof error !== 'object' || error === null || !('stderr' in error)) return undefined;
  return typeof error.stderr === 'string' ? error.stderr : undefined;
}
