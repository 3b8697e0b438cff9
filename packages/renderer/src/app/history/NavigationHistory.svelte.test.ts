/*
 * Drives a history with a router of its own, while the fake page plays the main process and the
 * extensions. `setUp` creates the history before it visits the addresses, so that the history
 * hears of each. The stack is compared as one line of addresses, oldest first, with the current
 * one in brackets.
 */
import '../../testing/fakePage.ts';
import { get } from 'svelte/store';
import { beforeEach, expect, test } from 'vitest';
import { Router } from '../../navigation/Router.ts';
import { page } from '../../testing/fakePage.ts';
import { NavigationHistory } from './NavigationHistory.svelte.ts';

beforeEach(() => {
  page.answer({
    telemetryTrack: async () => {},
    navigateToExtensionHistoryEntry: async () => ({ result: undefined }),
  });
});

function setUp(...urls: string[]) {
  const router = new Router();
  const history = new NavigationHistory(router, window.events);
  for (const url of urls) router.goto(url);
  const state = () =>
    history.stack.map(({ url }, index) => (index === history.index ? `[${url}]` : url)).join(' ');
  return { router, history, state };
}

test('a page that is visited after going back takes the place of those ahead', () => {
  // The second visit to /images adds nothing, as it has the address of the current entry.
  const { router, history, state } = setUp('/images', '/images', '/pods');
  expect(state()).toBe('/ /images [/pods]');
  // Three steps back from index 2 reach 1 and 0; the third finds no entry, so usage is tracked
  // only twice.
  page.send('navigation-go-back');
  history.navigateBack();
  history.navigateBack();
  expect(get(router).url).toBe('/');
  expect(window.telemetryTrack).toHaveBeenCalledTimes(2);
  history.navigateForward();
  expect(state()).toBe('/ [/images] /pods');
  router.goto('/volumes');
  expect(state()).toBe('/ /images [/volumes]');
});

test('back leads from a page of an extension to the page before it', () => {
  const { router, history, state } = setUp('/webviews/1', '/contribs/a');
  expect(state()).toBe('[/]');
  // The index still points to / while the router is on an extension's page, so back leads to index
  // 0 itself, and only then is there nothing behind.
  history.navigateBack();
  expect(get(router).url).toBe('/');
  expect(history.canGoBack).toBe(false);
  router.goto('/images');
  router.goto('/webviews/1');
  page.send('navigation-history-push', { extensionId: 'a.b', id: 'one', label: 'one' });
  history.navigateBack();
  expect(get(router).url).toBe('/images');
});

test('nobody is led back to an address that leads on', () => {
  const { router, history, state } = setUp('/images');
  router.goto('/kubernetes');
  router.replaceHistoryEntry('/kubernetes/pods');
  expect(state()).toBe('/ /images [/kubernetes/pods]');
  router.goto('/pods/web/');
  router.replaceHistoryEntry('/pods/web/summary');
  router.goto('/pods/web/logs');
  router.goto('/pods/other/logs');
  expect(state()).toBe('/ /images /kubernetes/pods /pods/web/summary /pods/web/logs [/pods/other/logs]');
  history.navigateBack();
  router.goto('/volumes');
  // Meanwhile the pod has been deleted.
  history.navigateBack();
  // The current /pods/web/logs gives the prefix /pods/web/, so the summary goes as well. That
  // leaves /kubernetes/pods next to its own replacement, and the two become one entry.
  router.replaceHistoryEntry('/kubernetes/pods');
  expect(state()).toBe('/ /images [/kubernetes/pods] /volumes');
  history.navigateBack();
  expect(get(router).url).toBe('/images');
});

test('an extension shows the states of its page itself, and tells of them again', () => {
  const { router, history, state } = setUp('/images', '/webviews/1');
  const push = (id: string) => page.send('navigation-history-push', { extensionId: 'a.b', id, label: id });
  push('one');
  push('one');
  push('two');
  expect(state()).toBe('/ /images /__extension__/a.b/one [/__extension__/a.b/two]');
  history.navigateBack();
  expect(window.navigateToExtensionHistoryEntry).toHaveBeenCalledExactlyOnceWith('a.b', 'one');
  expect(get(router).url).toBe('/webviews/1');
  // The extension's answer to being sent back is swallowed once. Were it pushed as a new state,
  // the entry ahead would be cut off.
  push('one');
  expect(state()).toBe('/ /images [/__extension__/a.b/one] /__extension__/a.b/two');
  // After a state of an extension, a replacement counts as a new visit: the state stays and what
  // lay ahead goes.
  router.replaceHistoryEntry('/pods');
  expect(state()).toBe('/ /images /__extension__/a.b/one [/pods]');
});
