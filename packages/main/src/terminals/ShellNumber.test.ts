/*
 * Feeds output in pieces and checks both what is shown and which number is found. A sequence split
 * between pieces is held back until complete, and once a number is known, later sequences pass
 * unchanged.
 */
import { expect, test } from 'vitest';
import { ShellNumber } from './ShellNumber.ts';

test.each([
  [['\x1b]7777;17\x07', '/ # '], '17', '/ # '],
  [['ls\r\n', '\x1b]7777;1', '7\x07/ # ', '\x1b]7777;3\x07'], '17', 'ls\r\n/ # \x1b]7777;3\x07'],
  [['exec: "/bin/sh": ', 'no such file'], undefined, 'exec: "/bin/sh": no such file'],
  [['\x1b]7777;1; reboot\x07'], undefined, '\x1b]7777;1; reboot\x07'],
])('of %j the number is %s', (pieces, value, shown) => {
  const number = new ShellNumber();
  expect(pieces.map(piece => number.take(piece)).join('')).toBe(shown);
  expect(number.value).toBe(value);
});
