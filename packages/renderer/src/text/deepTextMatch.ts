import { SearchText } from './SearchText.ts';

/** Whether some text in the value, at whatever depth, contains the term in upper or lower case. */
export function deepTextMatch(value: unknown, term: string): boolean {
  return new SearchText(value).includes(term.toLowerCase());
}
