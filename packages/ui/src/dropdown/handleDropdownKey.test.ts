/*
 * Checks the key handling as a pure function: a key and a state go in, the next state comes out,
 * and no component is rendered. The table folds the open flag and the highlight into one row
 * number, while the other tests follow Enter, whose result also carries the chosen option.
 */
import { expect, test } from 'vitest';
import { handleDropdownKey } from './handleDropdownKey.ts';

const CLOSED = -2;

// A state is the highlighted row of an open list of 25 options, -1 for none, or CLOSED.
test.each([
  ['ArrowDown', CLOSED, 0],
  ['ArrowDown', 3, 4],
  ['ArrowDown', 24, 24],
  ['ArrowUp', 3, 2],
  ['ArrowUp', 0, CLOSED],
  ['PageDown', 0, 10],
  ['PageDown', 20, 24],
  ['PageUp', 13, 3],
  ['PageUp', 3, 0],
  ['PageDown', CLOSED, CLOSED],
  ['Escape', 3, CLOSED],
  ['a', 3, 3],
])('%s leads from row %i to row %i', (key, from, to) => {
  const { opened, highlightIndex } = handleDropdownKey(
    key,
    { opened: from !== CLOSED, highlightIndex: from },
    25,
  );
  // A closed result is judged by its flag alone, because Escape on row 3 closes the list but still
  // returns highlight 3.
  expect(opened ? highlightIndex : CLOSED).toBe(to);
});

test('Enter chooses the highlighted option', () => {
  expect(handleDropdownKey('Enter', { opened: true, highlightIndex: 3 }, 25)).toMatchObject({
    opened: false,
    chosen: 3,
  });
});

test.each(['ArrowDown', 'PageDown', 'PageUp'])(
  'Enter only closes a list without options, also after %s',
  key => {
    const opened = handleDropdownKey('ArrowDown', { opened: false, highlightIndex: -1 }, 0);
    // The last index of an empty list is 0 - 1 = -1, so each of these keys is clamped back to -1
    // and Enter finds no row to choose.
    const moved = handleDropdownKey(key, opened, 0);
    expect(moved.opened).toBe(true);
    const closed = handleDropdownKey('Enter', moved, 0);
    expect(closed).toMatchObject({ opened: false, preventDefault: true });
    expect(closed.chosen).toBeUndefined();
  },
);
