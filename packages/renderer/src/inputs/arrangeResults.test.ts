/*
 * Checks the order and the titles that `arrangeResults` gives to one mixed list, with its own
 * comparison and with one from the owner.
 */
import { expect, test } from 'vitest';
import { arrangeResults } from './arrangeResults.ts';

/**
 * No group and an empty one count as the same group, which comes first because `redis` does, and
 * gets no title.
 */
const items = [
  { value: 'redis' },
  { value: 'registry.example.com/nginx', group: 'Registry Images' },
  { value: 'my-nginx', group: 'Local Images' },
  { value: 'nginx', group: 'Registry Images' },
  { value: 'busybox', group: '' },
];

test('groups stand in the order of their first item, what was typed leads each, and a title stands before its first item', () => {
  expect(arrangeResults(items, 'ng')).toEqual([
    { value: 'busybox' },
    { value: 'redis' },
    { value: 'nginx', header: 'Registry Images' },
    { value: 'registry.example.com/nginx' },
    { value: 'my-nginx', header: 'Local Images' },
  ]);
});

test("the owner's order holds within each group", () => {
  const longestFirst = (a: string, b: string): number => b.length - a.length;
  // `nginx` begins with `ng` but no longer leads: a `compare` replaces the default order
  // altogether.
  expect(arrangeResults(items, 'ng', longestFirst).map(({ value }) => value)).toEqual([
    'busybox',
    'redis',
    'registry.example.com/nginx',
    'nginx',
    'my-nginx',
  ]);
});
