import type { ResourceStore } from './createResourceStore.ts';

/**
 * Finds something that an engine has and its store may not know yet: asks the engines, and waits for what they tell
 * later. Resolves with nothing when that takes too long.
 */
export function waitForRecord<Resource, Found>(
  { records, reload }: Pick<ResourceStore<Resource, never>, 'records' | 'reload'>,
  find: (records: readonly Resource[]) => Found | undefined,
  milliseconds: number,
): Promise<Found | undefined> {
  const { promise, resolve } = Promise.withResolvers<Found | undefined>();
  let isFound = false;
  const unsubscribe = records.subscribe(all => {
    const found = find(all);
    if (found === undefined) return;
    isFound = true;
    resolve(found);
  });
  if (!isFound) {
    reload().catch((error: unknown) => console.error('Failed to ask the engines for what is new', error));
  }
  const timer = setTimeout(() => resolve(undefined), milliseconds);
  return promise.finally(() => {
    clearTimeout(timer);
    unsubscribe();
  });
}
