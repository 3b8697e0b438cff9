/*
 * Feeds a shell's output to ShellNumber in pieces and checks the number it keeps and the text it
 * lets through.
 */
import { expect, test } from 'vitest';
import { ShellNumber } from './ShellNumber.ts';

test.each([
  [['17\r\n/ # '], '17', '/ # '],
  [['1', '7\r', '\n', '/ # ', '3\r\n'], '17', '/ # 3\r\n'],
  [['exec: "/bin/sh": ', 'no such file'], undefined, 'exec: "/bin/sh": no such file'],
])('of %j the number is %s', (pieces, value, shown) => {
  const number = new ShellNumber();
  expect(pieces.map(piece => number.take(piece)).join('')).toBe(shown);
  expect(number.value).toBe(value);
});
