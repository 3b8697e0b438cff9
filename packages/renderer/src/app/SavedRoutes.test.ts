/*
 * Plays several loads of the page against one storage. A call of load builds a new router, history
 * and SavedRoutes, so that only the stored texts pass from one load to the next. Going to "/" is
 * what sets off the return to the saved route.
 */
import { get, writable } from 'svelte/store';
import { beforeEach, expect, test } from 'vitest';
import { Router } from '../navigation/Router.ts';
import { SavedRoutes } from './SavedRoutes.ts';

let stored: Map<string, string>;

beforeEach(() => {
  stored = new Map();
});

/** The page after a load; only what is stored is left of the one before. */
function load() {
  const router = new Router();
  const history = writable([{ name: 'Home', path: '/' }]);
  // Whoever opens a list begins a new way, of which this hears before the address is saved.
  router.subscribe(({ url }) => url === '/pods' && history.set([{ name: 'Pods', path: url }]));
  const savedRoutes = new SavedRoutes(
    { get: key => stored.get(key) ?? '', set: (key, text) => stored.set(key, text) },
    router,
    history,
  );
  // Saved routes are followed while the router tells its subscribers, so the address read here is
  // the one after any such detour.
  const goto = (url: string): string => {
    router.goto(url);
    return get(router).url;
  };
  return { savedRoutes, goto, history };
}

test('after a reload the page goes back to the last route, once', () => {
  load().goto('/images?filter=a');
  const { savedRoutes, goto } = load();
  expect(goto('/')).toBe('/images?filter=a');
  expect(savedRoutes.settingsExitTarget).toBe('/images?filter=a');
  // The saved route was used up by the first visit, so this one counts as a real wish for the top
  // and clears what is stored.
  expect(goto('/')).toBe('/');
  expect(savedRoutes.settingsExitTarget).toBe('/');
  expect(load().goto('/')).toBe('/');
});

test('a settings page comes back over the route to which leaving the settings leads', () => {
  const before = load();
  before.goto('/images');
  before.goto('/preferences/resources');
  expect(before.savedRoutes.settingsExitTarget).toBe('/images');

  const { savedRoutes, goto } = load();
  // Two steps lie behind this: "/" leads to "/images", and arriving there leads on to the settings
  // page.
  expect(goto('/')).toBe('/preferences/resources');
  expect(savedRoutes.settingsExitTarget).toBe('/images');
  // Any route outside the settings also forgets the settings page, or the next load would end up
  // there again.
  goto('/pods');
  expect(load().goto('/')).toBe('/pods');
});

test('the saved route waits until the page first shows its top', () => {
  load().goto('/images');
  const { goto } = load();
  // This page is saved as the last route, but what is to be restored was read at construction and
  // still waits for "/".
  expect(goto('/pods')).toBe('/pods');
  expect(goto('/')).toBe('/images');
});

test('the way back is there again, too', () => {
  const way = [{ name: 'Resources', path: '/preferences/resources' }];
  const before = load();
  before.goto('/pods');
  before.goto('/preferences/vm-connection/a/b/terminal');
  // On the way back "/pods" resets the history, so this one must be put in place after that step
  // and before the last.
  before.history.set(way);
  const { goto, history } = load();
  goto('/');
  expect(get(history)).toEqual(way);
});
