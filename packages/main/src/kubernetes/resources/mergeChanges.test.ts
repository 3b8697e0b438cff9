/*
 * Checks the three-way merge, first where both sides get along, then where they collide. Rows give
 * the earlier version, the edited one and the current one, in the order of the arguments; the
 * first table adds the expected result.
 */
import { expect, test } from 'vitest';
import { mergeChanges } from './mergeChanges.ts';

const port = (containerPort: number, protocol: string, name: string) => ({ containerPort, protocol, name });
const named = (...names: string[]) => names.map(name => ({ name }));

// In the third row, `a` is missing only from the current list and `b` only from the edited one, so
// `c` alone remains. Label `x` was changed by others to 2 and stays so.
test.each<[string, object, object, object, object]>([
  [
    'ports with one number and two protocols are two',
    { ports: [port(53, 'TCP', 'a'), port(53, 'UDP', 'b')] },
    { ports: [port(53, 'TCP', 'a'), port(53, 'UDP', 'c')] },
    { ports: [port(53, 'TCP', 'd'), port(53, 'UDP', 'b')] },
    { ports: [port(53, 'TCP', 'd'), port(53, 'UDP', 'c')] },
  ],
  [
    'an order that matters is the one that somebody has made',
    { initContainers: named('a', 'b') },
    { initContainers: named('b', 'new', 'a') },
    { initContainers: named('a', 'theirs', 'b') },
    { initContainers: named('b', 'new', 'a', 'theirs') },
  ],
  [
    'what one has taken away stays away',
    { env: named('a', 'b', 'c'), labels: { x: '1', y: '1' } },
    { env: named('a', 'c'), labels: { x: '1' } },
    { env: named('b', 'c'), labels: { x: '2', y: '1' } },
    { env: named('c'), labels: { x: '2' } },
  ],
  [
    'both may add the first label',
    {},
    { labels: { a: '1' } },
    { labels: { b: '1' } },
    { labels: { a: '1', b: '1' } },
  ],
])('%s', (_what, before, after, current, merged) => {
  expect(mergeChanges({ ...before }, { ...after }, { ...current })).toEqual({ merged, conflicts: [] });
});

test.each<[string, object, object, object]>([
  ['a list without keys', { args: ['a', 'b'] }, { args: ['a'] }, { args: ['a', 'b', 'c'] }],
  ['what was taken away', { env: named('a') }, { env: [{ name: 'a', value: '1' }] }, { env: [] }],
  ['what was changed and is to go', { spec: { a: 1 } }, {}, { spec: { a: 2 } }],
])('two can’t both change %s', (_what, before, after, current) => {
  const { merged, conflicts } = mergeChanges({ ...before }, { ...after }, { ...current });
  // On a conflict the current value wins, even where that means the entry stays away, as with
  // `env`.
  expect(merged).toEqual(current);
  expect(conflicts).toHaveLength(1);
});
