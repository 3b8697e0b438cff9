/*
 * Pins down which texts count as numbers and which message a refused one gets, from the spelling
 * to the bounds.
 */
import { expect, test } from 'vitest';
import { spellsNumber, validateNumber } from './validateNumber.ts';

test.each([
  ['', 0],
  [' 5 ', 5],
  ['99.', 99],
  ['.5', 0.5],
  ['-1.5E3', -1500],
])('%j spells %d', (text, value) => {
  expect(validateNumber(text, { type: 'number' })).toEqual({ value });
});

test.each(['-', '.', '1 2', '1,5', 'five', 'NaN', 'Infinity', '1e999', '0x10'])(
  '%j spells no number',
  text => {
    // The result must hold the error alone: a `value` of NaN beside it would fail this comparison.
    expect(validateNumber(text, { type: 'number' })).toEqual({ error: 'The value must be a number' });
  },
);

test('whole numbers only', () => {
  expect(spellsNumber('3.0', 'integer')).toBe(true);
  expect(validateNumber('3.7', { type: 'integer' })).toEqual({ error: 'The value must be a whole number' });
});

test.each([
  [10, undefined],
  [100, undefined],
  [101, 'The value cannot be greater than 100'],
  [9.5, 'The value cannot be less than 10'],
])('%d between 10 and 100', (value, error) => {
  // In the rows without an error, toEqual takes `error: undefined` as equal to an absent key.
  expect(validateNumber(String(value), { type: 'number', minimum: 10, maximum: 100 })).toEqual({
    value,
    error,
  });
});
