/*
 * Sends messages as the main process would, through the fake page, and reads the result from the
 * shared router and from events on the window.
 */
import '../testing/fakePage.ts';
import { get } from 'svelte/store';
import { expect, test, vi } from 'vitest';
import { router } from '../navigation/Router.ts';
import { page } from '../testing/fakePage.ts';
import { followMainProcess } from './followMainProcess.ts';

test('the main process opens pages and hides tooltips under its menus', () => {
  followMainProcess(window.events);
  const shown = (): string => get(router).url;

  // Without a name the list of the kind opens, with one the object's summary. A node has no
  // namespace, so its address lacks that part.
  page.send('kubernetes-navigation', { kind: 'Deployment' });
  expect(shown()).toBe('/kubernetes/deployments');
  page.send('kubernetes-navigation', { kind: 'Secret', name: 'a', namespace: 'b' });
  expect(shown()).toBe('/kubernetes/configmapsSecrets/secret/a/b/summary');
  page.send('kubernetes-navigation', { kind: 'Node', name: 'a' });
  expect(shown()).toBe('/kubernetes/nodes/a/summary');
  page.send('show-release-notes');
  expect(shown()).toBe('/');

  const heard = vi.fn(({ type }: Event) => type);
  // With `once`, each listener goes after its first event, so none outlives the two messages
  // below.
  for (const name of ['tooltip-hide', 'tooltip-show']) window.addEventListener(name, heard, { once: true });
  page.send('context-menu:visible', true);
  page.send('context-menu:visible', false);
  expect(heard.mock.results.map(({ value }) => value)).toEqual(['tooltip-hide', 'tooltip-show']);
});
