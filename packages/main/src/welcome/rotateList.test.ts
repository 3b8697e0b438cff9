/*
 * Checks rotation by offsets within, beyond and below the list's range.
 */
import { expect, test } from 'vitest';
import { rotateList } from './rotateList.ts';

// Offset 4 wraps to 1 in three elements; an empty list must stay empty.
test.each([
  { list: 'abc', offset: 0, rotated: 'abc' },
  { list: 'abc', offset: 4, rotated: 'bca' },
  { list: 'abc', offset: -1, rotated: 'cab' },
  { list: 'abc', offset: -3, rotated: 'abc' },
  { list: 'a', offset: 5, rotated: 'a' },
  { list: '', offset: 5, rotated: '' },
])('$list from $offset is $rotated', ({ list, offset, rotated }) => {
  expect(rotateList([...list], offset).join('')).toBe(rotated);
});
