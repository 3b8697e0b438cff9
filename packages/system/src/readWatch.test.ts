/*
 * Feeds `readWatch` lines of very different length in small chunks, and checks its size limit, its
 * speed and that it closes the response.
 */
import { Readable } from 'node:stream';
import { expect, test } from 'vitest';
import { readWatch } from './readWatch.ts';

/** A line that comes in small pieces, and ends after so many bytes. */
function* writeLine(length: number) {
  yield Buffer.from('{"type":"BOOKMARK","object":{"kind":"');
  for (let sent = 0; sent < length; sent += 2000) yield Buffer.alloc(2000, 'x');
  yield Buffer.from('"}}\n');
}

test('a long line is looked through once, and one without an end not for ever', async () => {
  // Of these, 12,000,000 stays below the limit of 16,000,000 and 20,000,000 exceeds it. Length 20
  // still yields one whole chunk, hence the 2000 in the result.
  const response = Readable.from([...writeLine(12_000_000), ...writeLine(20), ...writeLine(20_000_000)]);
  const lengths: (number | undefined)[] = [];
  const begin = performance.now();
  const read = async () => {
    for await (const { object } of readWatch(response)) lengths.push(object.kind?.length);
  };
  await expect(read()).rejects.toThrow('too large');
  expect(lengths).toEqual([12_000_000, 2000]);
  expect(response.destroyed).toBe(true);
  expect(performance.now() - begin).toBeLessThan(5000);
});
