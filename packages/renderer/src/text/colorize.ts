const ESCAPE = '\u001b';
const PLAIN = [36, 33, 32, 35, 34].map(color => `${ESCAPE}[${color}m`);
const BOLD = PLAIN.map(color => color.replace('m', ';1m'));

/** Colours of a terminal that tell apart what several sources write into it. */
export const logPrefixColours: readonly string[] = [...PLAIN, ...BOLD];

export function colorize(text: string, color: string): string {
  return `${color}${text}${ESCAPE}[0m`;
}
