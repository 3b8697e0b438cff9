/*
 * Checks waits against ages, both in milliseconds: 89_000 is 29_000 into its second minute, which
 * leaves 31_000.
 */
import { expect, test } from 'vitest';
import { computeInterval } from './computeInterval.ts';

test.for([
  [-60_000, 2000],
  [500, 2000],
  [53_400, 2000],
  [58_000, 2000],
  [59_999, 1],
  [60_000, 60_000],
  [89_000, 31_000],
  [3_600_000, 3_600_000],
  [12_300_000, 2_100_000],
  [86_400_000, 86_400_000],
  [86_460_000, 86_340_000],
])('an age of %i ms is looked at again after %i ms', ([age = 0, interval]) => {
  expect(computeInterval(age)).toBe(interval);
});
