/*
 * Checks amounts with binary, decimal and no units against plain numbers.
 */
import { expect, test } from 'vitest';
import { parseQuantity } from './parseQuantity.ts';

// In "2E" the E is a unit, since no digits follow it as they do in "1e3".
test.each([
  ['2Gi', 2 * 1024 ** 3],
  ['1.5M', 1_500_000],
  ['500m', 0.5],
  ['1e3', 1000],
  ['2E', 2e18],
  ['', 0],
])('%s is %d', (quantity, number) => {
  expect(parseQuantity(quantity)).toBe(number);
});
