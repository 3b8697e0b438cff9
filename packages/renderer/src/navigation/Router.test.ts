/*
 * Routes are mounted here without components: each one writes its pattern and its current path, or
 * "hidden", into a shared list. What goto returns is therefore both who heard of a navigation and
 * in which order.
 */
import { expect, test } from 'vitest';
import { Route, type RouteMeta } from './Route.ts';
import { Router } from './Router.ts';

/** A router whose routes write down what they hear. */
function setUp() {
  const router = new Router();
  const heard: string[] = [];
  const route = (
    path: string,
    options: { outer?: Route; firstmatch?: boolean; fallback?: boolean } = {},
  ): Route => {
    const onMeta = (meta?: RouteMeta): void =>
      void heard.push(`${path} ${meta ? meta.path || '/' : 'hidden'}`);
    const added = new Route(options.outer ?? router.root, onMeta, options.fallback);
    added.update({ path, firstmatch: options.firstmatch });
    return added;
  };
  const goto = (url: string): string[] => {
    heard.length = 0;
    router.goto(url);
    return [...heard];
  };
  return { router, route, goto };
}

test('outer routes hear of a change before inner ones, and of every call', () => {
  const { route, goto } = setUp();
  const outer = route('/containers/*');
  route('/:id/*', { outer });
  const change = ['/containers/* /containers', '/:id/* /containers/7'];
  expect(goto('/containers/7/logs')).toEqual(change);
  expect(goto('/containers/7/logs')).toEqual(change);
  expect(goto('/images')).toEqual(['/containers/* hidden', '/:id/* hidden']);
  // Both routes were hidden already, and a route that stays hidden reports nothing.
  expect(goto('/volumes')).toEqual([]);
});

test('with firstmatch the first route in the order of the table is shown, else every one that matches', () => {
  const { route, goto } = setUp();
  const first = route('/images/*', { firstmatch: true });
  const all = route('/preferences/*');
  for (const outer of [first, all]) {
    route('/pull', { outer });
    route('/:id', { outer });
  }
  expect(goto('/images/pull')).toEqual(['/images/* /images', '/pull /images/pull']);
  // "/:id" was silent for "/images/pull" because "/pull" stands before it; now "/pull" is
  // refreshed first and makes room.
  expect(goto('/images/7')).toEqual(['/images/* /images', '/pull hidden', '/:id /images/7']);
  expect(goto('/preferences/pull')).toContain('/:id /preferences/pull');
});

test('a fallback is shown while no route beside it is, wherever it stands', () => {
  const { route, goto } = setUp();
  route('/*', { fallback: true });
  route('/pods');
  // The fallback was added first but is refreshed last, once it is known whether "/pods" matches.
  expect(goto('/pods')).toEqual(['/pods /pods', '/* hidden']);
  expect(goto('/nowhere')).toEqual(['/pods hidden', '/* /']);
});

test('a change during a change comes after it for everyone', () => {
  const { router } = setUp();
  const urls: string[] = [];
  router.subscribe(({ url }) => {
    if (url === '/') router.goto('/images?filter=a%26b=c');
  });
  router.subscribe(({ url, query }) => urls.push(url, ...Object.values(query)));
  router.goto('/');
  // The first subscriber already redirects while subscribing, so the second one starts with
  // "/images". Later the nested goto waits until "/" has reached everyone. The query is split
  // before decoding, hence "a&b=c" stays one value.
  expect(urls).toEqual(['/images?filter=a%26b=c', 'a&b=c', '/', '/images?filter=a%26b=c', 'a&b=c']);
});
