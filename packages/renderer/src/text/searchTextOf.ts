import { joinTexts } from './joinTexts.ts';

const texts = new WeakMap<object, string>();

/** All that can be read in a record, at whatever depth, in lower case. A long list can be searched again and again with it. */
export function searchTextOf(record: object): string {
  const known = texts.get(record);
  if (known !== undefined) return known;
  const text = joinTexts(record).toLowerCase();
  texts.set(record, text);
  return text;
}
