/*
 * Checks that tags lose surrounding whitespace and a leading `v`, but nothing else.
 */
import { expect, test } from 'vitest';
import { removeVersionPrefix } from './ToolRelease.ts';

test.each([
  ['v1.35.1\n', '1.35.1'],
  ['5.0.1-dev', '5.0.1-dev'],
])('of %j the version is %s', (tag, version) => {
  expect(removeVersionPrefix(tag)).toBe(version);
});
