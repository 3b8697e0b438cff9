/*
 * Checks which items are drawn for a window over ten items of 50 pixels, and which gaps stand
 * before them. The helper puts each gap that isn't zero as a number before its letter.
 */
import { expect, test } from 'vitest';
import { getDrawnItems } from './getDrawnItems.ts';

const items = [...'abcdefghij'];
const offsets = [...items.keys(), 10].map(position => position * 50);

function draw(top: number, bottom: number, kept: number[] = []): string {
  return getDrawnItems(items, offsets, { top, bottom }, kept)
    .map(({ item, gap }) => (gap ? `${gap}${item}` : item))
    .join('');
}

// Beyond the end, 900 to 1000 starts at 500 - 100 = 400 instead, so "i" and "j" follow a gap of
// 400. Kept positions without an item, -1 and 10, add nothing.
test.for([
  { place: 'at the start', drawn: draw(0, 100), expected: 'ab' },
  { place: 'below the start of the window', drawn: draw(-80, 20), expected: 'a' },
  { place: 'in the middle, cutting items', drawn: draw(120, 210), expected: '100cde' },
  { place: 'beyond the end, where the page will scroll back', drawn: draw(900, 1000), expected: '400ij' },
  { place: 'with kept items around', drawn: draw(200, 250, [9, 0, -1, 2, 10]), expected: 'a50c50e200j' },
])('draws what lies $place', ({ drawn, expected }) => {
  expect(drawn).toBe(expected);
});

test('says where each item ends, for what comes after the last', () => {
  const ends = getDrawnItems(items, offsets, { top: 120, bottom: 160 }, [0]).map(({ end }) => end);
  expect(ends).toEqual([50, 150, 200]);
});

test('draws nothing of an empty list', () => {
  expect(getDrawnItems([], [0], { top: 0, bottom: 100 }, [0, -1])).toEqual([]);
});
