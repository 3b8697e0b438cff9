/** All texts in a value, at whatever depth, in lower case and a line each: for searching the same value many times. */
export function joinTexts(value: unknown): string {
  if (typeof value === 'string') return `${value.toLowerCase()}\n`;
  if (typeof value !== 'object' || value === null) return '';
  let texts = '';
  for (const inner of Object.values(value)) texts += joinTexts(inner);
  return texts;
}
