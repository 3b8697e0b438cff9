/*
 * Checks the choice of a display with two that stand side by side, so that the expected one
 * follows from plain arithmetic.
 */
import { expect, test } from 'vitest';
import { DisplayList } from './DisplayList.ts';

/**
 * The left one spans x from 0 to 1000, the right one from 1000 to 2000. A rectangle from 900 to
 * 1300 thus has 100 on the left and 300 on the right.
 */
const [left, right] = [0, 1000].map(x => {
  const bounds = { x, y: 0, width: 1000, height: 800 };
  return { bounds, workArea: bounds };
});
if (!left || !right) throw new Error('Two displays are needed');
const displays = new DisplayList([left, right]);

test.each([
  ['most of it on the right', { x: 900, y: 0, width: 400, height: 300 }, right],
  ['wholly on the left', { x: 0, y: 0, width: 10, height: 10 }, left],
  ['beyond the right edge', { x: 5000, y: 0, width: 400, height: 300 }, right],
])('a rectangle finds its display: %s', (_case, rectangle, expected) => {
  expect(displays.getDisplayMatching(rectangle)).toBe(expected);
});

test('a point finds the nearest display', () => {
  // The point is below both: 100 from the right one, about 224 from the left one.
  expect(displays.getDisplayNearestPoint({ x: 1200, y: 900 })).toBe(right);
  expect(displays.getDisplayNearestPoint({ x: -5, y: 10 })).toBe(left);
});
