import type { Readable } from 'svelte/store';

/** Resolves with what `find` finds in the store, now or later; with nothing when that takes too long. */
export function waitForStore<Value, Found>(
  store: Readable<Value>,
  find: (value: Value) => Found | undefined,
  milliseconds: number,
): Promise<Found | undefined> {
  const { promise, resolve } = Promise.withResolvers<Found | undefined>();
  const timer = setTimeout(() => resolve(undefined), milliseconds);
  const unsubscribe = store.subscribe(value => {
    const found = find(value);
    if (found !== undefined) resolve(found);
  });
  return promise.finally(() => {
    clearTimeout(timer);
    unsubscribe();
  });
}
