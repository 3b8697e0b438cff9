/*
 * Checks the rounded words for ages counted back from the present: 13 days are 1.86 weeks, hence
 * "2 weeks".
 */
import { expect, test } from 'vitest';
import { humanizeAge } from './humanizeAge.ts';

const MINUTE = 60_000;

test.each([
  [undefined, ''],
  ['never', ''],
  [new Date(Date.now() - 2.9 * MINUTE), '3 minutes'],
  [new Date(Date.now() - 13 * 24 * 60 * MINUTE), '2 weeks'],
  [new Date(Date.now() + 5 * MINUTE), '0 seconds'],
])('says of %s that it was %j ago', (date, age) => {
  expect(humanizeAge(date)).toBe(age);
});
