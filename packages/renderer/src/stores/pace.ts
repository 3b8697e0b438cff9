import { get, type Readable, readable } from 'svelte/store';
import { gatherCalls } from './gatherCalls.ts';

/** Short enough to look immediate. */
const INTERVAL = 100;

/** The store for who draws much at each change: it passes on the first at once, and of those that follow closely only the last. */
export function pace<Value>(store: Readable<Value>): Readable<Value> {
  return readable(get(store), set => {
    let isFollowed = true;
    const pass = gatherCalls((value: Value) => {
      if (isFollowed) set(value);
    }, INTERVAL);
    const unsubscribe = store.subscribe(value => pass(value));
    return () => {
      isFollowed = false;
      unsubscribe();
    };
  });
}
