/*
 * Tries both limits of the placement: at 600, 376 exactly 700 - 600 = 100 and 500 - 376 - 24 = 100
 * pixels remain, which still fits.
 */
import { expect, test } from 'vitest';
import { placeMenu } from './placeMenu.ts';

test.each([
  [
    { x: 50, y: 50 },
    { top: 20, align: 'left' },
  ],
  [
    { x: 600, y: 376 },
    { top: 20, align: 'left' },
  ],
  [
    { x: 601, y: 377 },
    { top: -100, align: 'right' },
  ],
  [
    { x: 650, y: 400 },
    { top: -100, align: 'right' },
  ],
])('a click at %o opens the menu at %o', (click, placement) => {
  expect(placeMenu(click, { width: 100, height: 100 }, { width: 700, height: 500 })).toEqual(placement);
});
