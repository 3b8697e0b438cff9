import '../testing/fakePage.ts';
import { expect, test, vi } from 'vitest';
import { EventFedStore } from '../stores/EventFedStore.ts';

test('each store has a name of its own, by which it is found among all', async () => {
  const setup = vi.spyOn(EventFedStore.prototype, 'setup');
  await import('./loadStores.ts');
  const names = setup.mock.results.map(({ value }) => value.name);
  expect(names.length).toBeGreaterThan(20);
  expect(names.toSorted()).toEqual([...new Set(names)].toSorted());
});

test('no store is left out', () => {
  const sources = import.meta.glob<string>(['../**/*.ts', '!../**/*.test.ts'], {
    eager: true,
    query: '?raw',
    import: 'default',
  });
  const { './loadStores.ts': list = '', ...others } = sources;
  const makesStore = /^(\w.* = )?(new EventFedStore|createResourceStore)\(/m;
  const missing = Object.keys(others).filter(
    path => makesStore.test(others[path] ?? '') && !list.includes(`'${path}'`),
  );
  expect(missing).toEqual([]);
});
