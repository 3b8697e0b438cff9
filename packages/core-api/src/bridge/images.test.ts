/*
 * Checks `buildImage` without a bridge: `open` turns the page's arguments into a listener and a
 * function that builds the request.
 */
import { expect, test } from 'vitest';
import { images } from './images.ts';

test('a build asks with its caller id and reports under its key', () => {
  const events: unknown[] = [];
  const connection = { name: 'Docker', endpoint: { socketPath: '/var/run/docker.sock' } };
  const { listener, request } = images.operations.buildImage.open(
    '/source',
    'Containerfile',
    'app',
    'linux/amd64',
    connection,
    'key',
    (...event) => events.push(event),
    5,
    { VERSION: '1' },
    2,
    'release',
    true,
  );
  // The caller id 9 takes the place of the key and the callback, neither of which is sent.
  expect(request(9)).toEqual([
    ...['/source', 'Containerfile', 'app', 'linux/amd64', connection],
    ...[9, 5, { VERSION: '1' }, 2, 'release', true],
  ]);
  // The listener gets no key; it adds the one given to `open`.
  listener.onData('finish', '');
  expect(events).toEqual([['key', 'finish', '']]);
});
