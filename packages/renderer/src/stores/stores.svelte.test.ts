/*
 * Loads the store modules of this folder and compares the names under which their EventFedStore
 * instances were set up. The spy must be in place first, because the modules call setup while
 * loading.
 */
import '../testing/fakePage.ts';
import { expect, test, vi } from 'vitest';
import { EventFedStore } from './EventFedStore.ts';

test('each store has a name of its own, by which it is found among all', async () => {
  const setup = vi.spyOn(EventFedStore.prototype, 'setup');
  for (const load of Object.values(import.meta.glob(['./*.ts', '!./*.test.ts']))) await load();
  const names = setup.mock.results.map(({ value }) => value.name);
  // Keeps the comparison below from passing on an empty list.
  expect(names.length).toBeGreaterThan(20);
  expect(names.toSorted()).toEqual([...new Set(names)].toSorted());
});
