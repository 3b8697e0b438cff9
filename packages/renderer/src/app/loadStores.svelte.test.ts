/*
 * Looks at the stores as a whole: whether their names differ, whether a burst of events is merged
 * into few loads, and whether the list in `loadStores.ts` names every source that makes one.
 */
import '../testing/fakePage.ts';
import { expect, test, vi } from 'vitest';
import { EventFedStore } from '../stores/EventFedStore.ts';
import { page } from '../testing/fakePage.ts';

test('each store has a name of its own, by which it is found among all', async () => {
  // The spy has to be there before the import, because the stores are set up while the module
  // loads.
  const setup = vi.spyOn(EventFedStore.prototype, 'setup');
  await import('./loadStores.ts');
  const names = setup.mock.results.map(({ value }) => value.name);
  expect(names.length).toBeGreaterThan(20);
  expect(names.toSorted()).toEqual([...new Set(names)].toSorted());
});

test.each([
  'cli-tool-change',
  'configuration-changed',
  'dashboard:system-overview-status',
  'kubernetes-context-update',
  'kubernetes-contexts-healths',
  'kubernetes-contexts-permissions',
  'notifications-updated',
  'provider:update-status',
  'status-bar-updated',
  'statusbar:pin:update',
  'webview-update',
])('a hundred times %s at once are not as many loads', async event => {
  await import('./loadStores.ts');
  window.dispatchEvent(new Event('system-ready'));
  window.dispatchEvent(new Event('extensions-already-started'));
  const load = vi.spyOn(EventFedStore.prototype, 'performUpdate').mockResolvedValue();
  const bus: { send(name: string, data?: unknown): void } = page;
  for (let time = 0; time < 100; time++) bus.send(event);
  const loads = load.mock.calls.length;
  // Restored before the expectation, so that a failure doesn't leave the mock to the next case.
  load.mockRestore();
  expect(loads).toBeLessThan(5);
});

test('no store is left out', () => {
  // The sources are read as text, not run.
  const sources = import.meta.glob<string>(['../**/*.ts', '!../**/*.test.ts'], {
    eager: true,
    query: '?raw',
    import: 'default',
  });
  const { './loadStores.ts': list = '', ...others } = sources;
  // Matches only calls that begin a line or follow an assignment there; indented ones don't count.
  const makesStore = /^(\w.* = )?(new EventFedStore|createResourceStore)\(/m;
  const missing = Object.keys(others).filter(
    path => makesStore.test(others[path] ?? '') && !list.includes(`'${path}'`),
  );
  expect(missing).toEqual([]);
});
