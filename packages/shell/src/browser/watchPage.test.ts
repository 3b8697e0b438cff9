/*
 * Starts an installed browser, runs `watchPage` in a page from its text, and presses real key
 * chords. A chord counts as taken if its default action was prevented.
 */
import { chromium } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';
import { findBrowser } from './findBrowser.mjs';
import { watchPage } from './watchPage.ts';

/** Those that do something in a field or in the system, and those that are the browser's alone. */
test.each([
  {
    isMac: true,
    free: 'Alt+ArrowLeft Alt+d Control+f Control+k Control+e Meta+h Meta+c Meta+ArrowLeft',
    taken: 'Meta+f Meta+t Meta+Shift+h F5',
  },
  {
    isMac: false,
    free: 'Control+c Control+ArrowLeft Alt+ArrowUp',
    taken: 'Alt+ArrowLeft Alt+d Control+f Control+h Control+k F5',
  },
])('keeps no key from text and system, isMac: $isMac', async ({ isMac, free, taken }) => {
  const browser = await chromium.launch({ executablePath: findBrowser() });
  onTestFinished(() => browser.close());
  const page = await browser.newPage();
  // The bridge has no shortcuts, so only the rules for the browser's own keys can prevent
  // anything.
  await page.evaluate(`{
    (${watchPage})({ tell() {}, shortcuts: [] }, 'new', ${isMac});
    globalThis.taken = [];
    addEventListener('keydown', event => setTimeout(() => taken.push(event.defaultPrevented)));
  }`);
  const isTaken = async (chord: string) => {
    await page.keyboard.press(chord);
    // The page's listener notes the result in a timeout, after `watchPage` has had its turn; this
    // timeout comes later still. The last entry is that of the key itself, as the modifiers were
    // pressed before it.
    return page.evaluate('new Promise(resolve => setTimeout(() => resolve(taken.at(-1))))');
  };
  const found: string[] = [];
  const chords = [...free.split(' '), ...taken.split(' ')];
  for (const chord of chords) if (await isTaken(chord)) found.push(chord);
  // One comparison finds both a free chord that was taken and a taken one that was missed.
  expect(found.join(' ')).toBe(taken);
});
