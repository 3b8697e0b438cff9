import { derived, type Readable } from 'svelte/store';
import { deepTextMatch } from '../text/deepTextMatch.ts';

/** Those records of a store that hold the searched text somewhere. */
export function filterByText<T>(store: Readable<T[]>, pattern: Readable<string>): Readable<T[]> {
  return derived([store, pattern], ([records, term]) =>
    records.filter(record => deepTextMatch(record, term)),
  );
}
