/*
 * Checks `shortcutText` for both kinds of system: a row holds an accelerator, its text on a Mac
 * and its text elsewhere, including an accelerator left undefined.
 */
import { expect, test } from 'vitest';
import { shortcutText } from './shortcutText.ts';

test.each([
  ['CommandOrControl+C', '⌘C', 'Ctrl+C'],
  ['Shift+CommandOrControl+Z', '⇧⌘Z', 'Shift+Ctrl+Z'],
  ['CommandOrControl+Plus', '⌘+', 'Ctrl++'],
  ['CommandOrControl+-', '⌘-', 'Ctrl+-'],
  [undefined, '', ''],
])('%s is %s on a Mac, and %s elsewhere', (accelerator, onMac, elsewhere) => {
  expect([true, false].map(isMac => shortcutText(accelerator, isMac))).toEqual([onMac, elsewhere]);
});
