import { get, type Readable, readable } from 'svelte/store';
import { throttle } from './throttle.ts';

/** Short enough to look immediate. */
const INTERVAL = 100;

/** A throttled view of a store, for who draws much at each change. */
export function throttled<Value>(store: Readable<Value>): Readable<Value> {
  return readable(get(store), set => {
    let isFollowed = true;
    const pass = throttle((value: Value) => {
      if (isFollowed) set(value);
    }, INTERVAL);
    const unsubscribe = store.subscribe(value => pass(value));
    return () => {
      isFollowed = false;
      unsubscribe();
    };
  });
}
