/** Turns texts KEY=VALUE into a record. A text without a value gets an empty one. */
export function parseEnvironment(entries: string[]): Record<string, string> {
  return Object.fromEntries(
    entries
      .map(
        entry => [entry.split('=', 1)[0] ?? '', entry.slice(entry.indexOf('=') + 1 || entry.length)] as const,
      )
      .filter(([key]) => key !== ''),
  );
}
