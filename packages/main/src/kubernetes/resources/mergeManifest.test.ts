/*
 * Checks what applying a manifest makes of an object that exists already. Rows hold the manifest
 * applied before, the new one, the object as it is now and the expected result. Where the first is
 * empty, nothing is known to have been taken out. The table runs with the flag for built-in kinds
 * set, the last test without it.
 */
import { expect, test } from 'vitest';
import { mergeManifest } from './mergeManifest.ts';

const named = (...names: string[]) => names.map(name => ({ name }));
/**
 * Serves as both the current value and the result where the manifest names only the type:
 * `maxSurge` must survive although the manifest doesn't mention it.
 */
const rolling = { type: 'RollingUpdate', rollingUpdate: { maxSurge: '25%' } };

// In the first row, label `b` goes because the former manifest had it and the new one doesn't;
// `c`, `replicas` and `proxy` were in neither and stay. In the second, port 81 doesn't inherit
// `nodePort` 1 from port 80, while port 53 keeps its 2.
test.each<[string, object, object, object, object]>([
  [
    'what was taken out goes, and what others have set stays',
    { labels: { a: '1', b: '1' }, containers: named('main', 'old'), env: named('x') },
    { labels: { a: '1' }, containers: named('main'), env: [] },
    {
      labels: { a: '2', b: '1', c: '1' },
      replicas: 8,
      containers: named('main', 'old', 'proxy'),
      env: named('x'),
    },
    { labels: { a: '1', c: '1' }, replicas: 8, containers: named('main', 'proxy'), env: [] },
  ],
  [
    'a changed port takes the place of the former one, and another keeps what the cluster chose',
    { ports: [{ port: 80 }, { port: 53, protocol: 'UDP' }] },
    { ports: [{ port: 81 }, { port: 53, protocol: 'UDP' }] },
    {
      ports: [
        { port: 80, protocol: 'TCP', nodePort: 1 },
        { port: 53, protocol: 'UDP', nodePort: 2 },
      ],
    },
    { ports: [{ port: 81 }, { port: 53, protocol: 'UDP', nodePort: 2 }] },
  ],
  [
    'a protocol that goes without saying is the same',
    {},
    { ports: [{ port: 80, name: 'web' }] },
    { ports: [{ port: 80, protocol: 'TCP' }] },
    { ports: [{ port: 80, protocol: 'TCP', name: 'web' }] },
  ],
  [
    'without a former manifest, another protocol of a port takes the place of those that it had',
    {},
    { ports: [{ port: 53, protocol: 'UDP' }] },
    { ports: [{ port: 53, protocol: 'TCP' }, { port: 80 }] },
    { ports: [{ port: 53, protocol: 'UDP' }, { port: 80 }] },
  ],
  [
    'another kind of volume and strategy leaves nothing of the former one',
    {},
    { strategy: { type: 'Recreate' }, volumes: [{ name: 'a', configMap: { name: 'b' } }] },
    { strategy: rolling, volumes: [{ name: 'a', emptyDir: {} }] },
    { strategy: { type: 'Recreate' }, volumes: [{ name: 'a', configMap: { name: 'b' } }] },
  ],
  [
    'the same strategy keeps its details',
    {},
    { strategy: { type: 'RollingUpdate' } },
    { strategy: rolling },
    { strategy: rolling },
  ],
  [
    'a list without keys is what the manifest says',
    { args: ['a'] },
    { args: ['b'] },
    { args: ['a', 'c'] },
    { args: ['b'] },
  ],
  [
    'the finalizers of controllers stay',
    {},
    { finalizers: ['a'] },
    { finalizers: ['b'] },
    { finalizers: ['a', 'b'] },
  ],
])('%s', (_what, former, manifest, current, merged) => {
  // `ManifestApplier` works this flag out from the `apiVersion`.
  expect(mergeManifest([{ ...former }, { ...manifest }, { ...current }], true)).toEqual(merged);
});

test('lists of custom kinds are replaced, whatever their entries are', () => {
  const [manifest, current] = [{ containers: named('a') }, { containers: named('b') }];
  // Merged by name as in the table, `b` would stay beside `a`, since no former manifest had it.
  expect(mergeManifest([{}, manifest, current], false)).toEqual(manifest);
});
