/*
 * Checks the joined output for differently cut pieces. A rest of 65,536 characters or more goes
 * out as a line, so 70,000 `x` and the `y` after them make two.
 */
import { expect, test } from 'vitest';
import { PrefixedLines } from './PrefixedLines.ts';

test.each([
  [['one\ntwo\n'], ['one', 'two']],
  [
    ['on', 'e\n\ntw', 'o'],
    ['one', '', 'two'],
  ],
  [
    ['10%\r20', '%\r\ndone\r\n'],
    ['20%', 'done'],
  ],
  [
    ['x'.repeat(70_000), 'y\n'],
    ['x'.repeat(70_000), 'y'],
  ],
  [[], []],
])('each line of %j gets its prefix, whatever the pieces', (pieces, expected) => {
  const lines = new PrefixedLines('web | ');
  const text = pieces.map(piece => lines.add(piece)).join('') + lines.finish();
  expect(text).toBe(expected.map(line => `web | ${line}\x1b[m\n`).join(''));
});
