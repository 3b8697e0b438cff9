/** All texts in a value, at whatever depth, a line each. */
export function joinTexts(value: unknown): string {
  if (typeof value === 'string') return `${value}\n`;
  if (typeof value !== 'object' || value === null) return '';
  let texts = '';
  for (const inner of Object.values(value)) texts += joinTexts(inner);
  return texts;
}
