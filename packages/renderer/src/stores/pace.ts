import { get, type Readable, readable } from 'svelte/store';

/** Short enough to look immediate. */
const INTERVAL = 100;

/** The store for who draws much at each change: it passes on the first at once, and of those that follow closely only the last. */
export function pace<Value>(store: Readable<Value>): Readable<Value> {
  return readable(get(store), set => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    let next: { value: Value } | undefined;

    function pass(value: Value): void {
      next = undefined;
      timer = setTimeout(() => {
        timer = undefined;
        if (next) pass(next.value);
      }, INTERVAL);
      set(value);
    }

    const unsubscribe = store.subscribe(value => {
      if (timer) next = { value };
      else pass(value);
    });
    return () => {
      unsubscribe();
      clearTimeout(timer);
    };
  });
}
