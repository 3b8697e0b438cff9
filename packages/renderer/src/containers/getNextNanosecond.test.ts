/*
 * Covers a carry within the fraction, a carry into the next minute, a short fraction, a time zone
 * offset and no fraction; the result is in UTC with nine digits.
 */
import { expect, test } from 'vitest';
import { getNextNanosecond } from './getNextNanosecond.ts';

test.each([
  ['2024-05-01T10:00:00.123456789Z', '2024-05-01T10:00:00.123456790Z'],
  ['2024-05-01T10:00:59.999999999Z', '2024-05-01T10:01:00.000000000Z'],
  ['2024-05-01T10:00:00.5Z', '2024-05-01T10:00:00.500000001Z'],
  ['2024-05-01T12:00:00.000000001+02:00', '2024-05-01T10:00:00.000000002Z'],
  ['2024-05-01T10:00:00Z', '2024-05-01T10:00:00.000000001Z'],
])('after %s comes %s', (timestamp, next) => {
  expect(getNextNanosecond(timestamp)).toBe(next);
});
