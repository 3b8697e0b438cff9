/*
 * Checks that sums come back as the nearest clean decimal, from 0.0000011 up to 1e21.
 */
import { expect, test } from 'vitest';
import { precision } from './precision.ts';

test.each([
  [0.3, 0.15, 0.45],
  [1, -0.15, 0.85],
  [1.1, 0.1, 1.2],
  [5, -0.8, 4.2],
  [0.000001, 0.0000001, 0.0000011],
  [1e21, 1, 1e21],
])('%d and %d make %d', (value, delta, sum) => {
  expect(precision(value, delta)).toBe(sum);
});
