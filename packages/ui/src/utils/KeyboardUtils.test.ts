/*
 * Tests the checks of `aria-keyshortcuts` values and the cleaning that drops invalid shortcuts.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { KeyboardUtils } from './KeyboardUtils.ts';

const keyboardUtils = new KeyboardUtils();

afterEach(() => vi.restoreAllMocks());

// Case doesn't matter, nor do extra spaces between shortcuts.
test.each([
  'F1',
  'f19',
  'control+arrowleft',
  'SHIFT+DELETE',
  'altgraph+e',
  'Shift+Alt+Delete',
  'Alt+F4',
  'Control+Shift+F',
  ' F5  Shift+J ',
])('%j is valid', value => {
  expect(keyboardUtils.isValidAriaKeyShortcuts(value)).toBe(true);
});

// One bad shortcut spoils the whole value, as in "F5 A". "Control++" ends in an empty key, and
// function keys go from 1 to 19.
test.each([
  undefined,
  '',
  '  ',
  'A',
  'Control',
  'F0',
  'F20',
  'F01',
  'Cmd+ArrowLeft',
  'Control+',
  'Control++',
  'Control+F0',
  'Control+F20',
  'Control+F01',
  'F5 A',
])('%j is not valid', value => {
  expect(keyboardUtils.isValidAriaKeyShortcuts(value)).toBe(false);
});

// Spaces alone are logged, as they split into one empty shortcut; an empty value returns before
// that.
test.each([
  ['  Control+ArrowLeft \t Meta+ArrowLeft  ', 'Control+ArrowLeft Meta+ArrowLeft', false],
  ['Control+ArrowLeft Invalid+Key Cmd+A', 'Control+ArrowLeft', true],
  ['Invalid+Key', undefined, true],
  ['   ', undefined, true],
  ['', undefined, false],
])('%j is cleaned to %j', (value, cleaned, logged) => {
  // Keeps the expected errors out of the test's output and records them.
  const error = vi.spyOn(console, 'error').mockReturnValue();
  expect(keyboardUtils.sanitizeAriaKeyShortcuts(value)).toBe(cleaned);
  expect(error.mock.calls).toEqual(logged ? [['Invalid keyboard shortcuts', value]] : []);
});
