import { isOftenInIds, shortenIds } from './shortenIds.ts';

/** Whether some text in the value, at whatever depth, contains the term in upper or lower case. */
export function deepTextMatch(value: unknown, term: string): boolean {
  return containsText(value, term.toLowerCase());
}

function containsText(value: unknown, term: string): boolean {
  if (typeof value === 'string') {
    const text = value.toLowerCase();
    return text.includes(term) && (!isOftenInIds(term) || shortenIds(text).includes(term));
  }
  if (typeof value !== 'object' || value === null) return false;
  // An empty text inside a record is none, so that the empty term finds only records that have something to read.
  return Object.values(value).some(inner => inner !== '' && containsText(inner, term));
}
