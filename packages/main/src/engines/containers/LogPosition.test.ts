import { expect, test } from 'vitest';
import { LogPosition } from './LogPosition.ts';

const log = Array.from({ length: 500 }, (_, index) => `line ${index}\n`).join('');

/** Reads a text in pieces of a size and answers what was new in it. */
function read(position: LogPosition, text: string, size: number): string {
  position.restart();
  const content = Buffer.from(text);
  let result = '';
  for (let start = 0; start < content.length; start += size) {
    const fresh = position.takeNew(content.subarray(start, start + size));
    result += fresh;
    // Their memory is used for other things afterwards.
    fresh.fill(0);
  }
  return result;
}

test.each([7, 100, 10_000])('of a log read again, in pieces of %i bytes, only the new lines come', size => {
  const position = new LogPosition();
  expect(read(position, log.slice(0, 10), 3)).toBe(log.slice(0, 10));
  expect(read(position, log.slice(0, 3000), size)).toBe(log.slice(10, 3000));
  // It broke off before it came to anything new.
  expect(read(position, log.slice(0, 200), size)).toBe('');
  expect(read(position, log, size)).toBe(log.slice(3000));

  const withoutOldest = `${log.slice(log.indexOf('line 9'))}new\n`;
  expect(read(position, withoutOldest, size)).toBe(withoutOldest);
});
