import { searchTextOf } from './searchTextOf.ts';

/** Reads records in the page's idle time, so that the first key in the search field finds them read. */
export function prepareSearch(records: readonly object[]): () => void {
  let next = 0;
  let idle = requestIdleCallback(read);

  function read(deadline: IdleDeadline): void {
    while (next < records.length && deadline.timeRemaining() > 0) searchTextOf(records[next++] ?? {});
    if (next < records.length) idle = requestIdleCallback(read);
  }

  return () => cancelIdleCallback(idle);
}
