/*
 * Pins how versions are ordered: a pre-release before its release, numbers by value, missing parts
 * as zero, and unreadable text below the minimum.
 */
import { expect, test } from 'vitest';
import { isVersionAtLeast } from './isVersionAtLeast.ts';

test.each([
  ['5.2.0', '5.2.0-rc1', true],
  ['5.2.0-rc2', '5.2.0-rc1', true],
  ['6.0.0-rc1', '6.0.0', false],
  ['5.9.9', '6.0.0', false],
  ['10.0.19045.3', '10.0.19043', true],
  ['6.2', '6.0.0', true],
  ['unknown', '0.0.1', false],
  ['', '0.0.1', false],
  [undefined, '0.0.1', false],
])('%s is at least %s: %s', (version, minimum, expected) => {
  expect(isVersionAtLeast(version, minimum)).toBe(expected);
});
