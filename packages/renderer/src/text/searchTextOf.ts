const texts = new WeakMap<object, string>();

/** All that can be read in a record, at whatever depth, in lower case. A long list can be searched again and again with it. */
export function searchTextOf(record: object): string {
  const known = texts.get(record);
  if (known !== undefined) return known;
  const text = collectTexts(record).toLowerCase();
  texts.set(record, text);
  return text;
}

function collectTexts(value: unknown): string {
  if (typeof value === 'string') return `${value}\n`;
  if (typeof value !== 'object' || value === null) return '';
  return Object.values(value).reduce<string>((all, inner) => all + collectTexts(inner), '');
}
