import { SearchText } from './SearchText.ts';

const texts = new WeakMap<object, SearchText>();

/** What can be searched for in a record. A long list can be searched again and again with it. */
export function searchTextOf(record: object): SearchText {
  const known = texts.get(record);
  if (known) return known;
  const text = new SearchText(record);
  texts.set(record, text);
  return text;
}
