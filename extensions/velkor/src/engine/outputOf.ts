/** What the program that failed has written; nothing when the error isn't about a program. */
export function outputOf(error: unknown, stream: 'stdout' | 'stderr'): string | undefined {
  if (typeof error !== 'object' || error === null || !(stream in error)) return undefined;
  const text: unknown = Reflect.get(error, stream);
  return typeof text === 'string' ? text : undefined;
}
