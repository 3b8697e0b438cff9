/*
 * Drives messageOf with a real failure of Node.js instead of a hand-made error; port 1 must be
 * closed on both loopback addresses.
 */
import { once } from 'node:events';
import { connect } from 'node:net';
import { expect, test } from 'vitest';
import { messageOf } from './messageOf.ts';

test('says why none of the addresses of a name answers', async () => {
  const socket = connect({
    host: 'two.example',
    port: 1,
    // Two addresses make Node.js gather both refusals in an AggregateError without a message.
    lookup: (_name, _options, answer) =>
      answer(null, [
        { address: '127.0.0.1', family: 4 },
        { address: '127.0.0.2', family: 4 },
      ]),
  });
  const [error] = await once(socket, 'error');
  expect(messageOf(error)).toBe('connect ECONNREFUSED 127.0.0.1:1, connect ECONNREFUSED 127.0.0.2:1');
});
