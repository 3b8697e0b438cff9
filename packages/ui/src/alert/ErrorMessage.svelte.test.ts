/*
 * Checks the error message component in a browser, both in its full form, an alert that scrolls,
 * and in the compact form that `icon` selects, where the text sits in a tooltip. Sizes, positions
 * and opacity are measured on the rendered page, so the theme styles have to be loaded first.
 * Several tests rerender with other props, to follow the component when an error comes or goes.
 */
import '../theme.css';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import ErrorMessage from './ErrorMessage.svelte';

/**
 * 605 characters without a space, 5 for `x509:` and 100 times 6, so the line has no ordinary place
 * to break.
 */
const LONG_RUN = `x509:${'9f3ac0'.repeat(100)}`;

test('breaks a long run instead of widening its container', async () => {
  const screen = await render(ErrorMessage, { error: LONG_RUN, 'aria-label': 'Start failed' });
  screen.container.style.width = '300px';
  const alert = screen.getByRole('alert', { name: 'Start failed' });
  await expect.element(alert).toHaveTextContent(LONG_RUN);
  // `scrollWidth` would exceed the 300 pixels set above if the text stuck out, so equality shows
  // that it was broken.
  expect(screen.container.scrollWidth).toBe(300);
});

test('a whole log keeps its lines, and is read by scrolling in a place of its own', async () => {
  const error = Array.from({ length: 2000 }, (_, line) => `  ${line}: failed to create cluster`).join('\n');
  const screen = await render(ErrorMessage, { error });
  const alert = screen.getByRole('alert').element();
  expect(alert.clientHeight).toBeLessThan(300);
  // At 15 pixels or more for each of the 2000 lines, the content is over 30000 pixels high, while
  // the box shows less than 300 of them.
  expect(alert.scrollHeight).toBeGreaterThan(2000 * 15);
  // Tab has to land in the log, because End scrolls what holds the focus.
  await userEvent.tab();
  await userEvent.keyboard('{End}');
  await expect.poll(() => alert.scrollTop).toBeGreaterThan(10_000);
});

test('keeps the place of its line while there is no error', async () => {
  const screen = await render(ErrorMessage, { error: '' });
  // Looked up once and held across the rerender: if the component replaced this element, the
  // second check would read a detached one and fail.
  const line = screen.getByRole('alert').element().parentElement;
  expect(line && getComputedStyle(line).opacity).toBe('0');
  await screen.rerender({ error: 'Unable to start' });
  expect(line && getComputedStyle(line).opacity).toBe('1');
});

test.each([
  ['above', false],
  ['to the left of', true],
])('the compact form shows the error %s its icon', async (_, wrapMessage) => {
  const screen = await render(ErrorMessage, { error: 'Unable to start', icon: true, wrapMessage });
  // A fixed place near the right edge leaves room for the tip both above the icon and to its left.
  screen.container.style.cssText = 'position: fixed; right: 20px; top: 400px';
  const icon = screen.container.querySelector('svg');
  if (!icon) throw new Error('No icon is shown');
  await userEvent.hover(icon);
  const tip = page.getByRole('tooltip', { includeHidden: true });
  await expect.element(tip).toHaveTextContent('Unable to start');
  await expect.element(tip).toBeVisible();
  const { right, bottom, width } = tip.element().getBoundingClientRect();
  const iconBox = icon.getBoundingClientRect();
  expect(width).toBeLessThanOrEqual(650);
  // Beside the icon, the tip ends where the icon begins or before; above it, the tip's lower edge
  // is no deeper than the icon's top.
  if (wrapMessage) expect(right).toBeLessThanOrEqual(iconBox.left);
  else expect(bottom).toBeLessThanOrEqual(iconBox.top);
  await screen.rerender({ error: undefined });
  expect(screen.container.querySelector('svg')).toBeNull();
});

test('the keyboard brings up the error of the compact form', async () => {
  const screen = await render(ErrorMessage, { error: 'Unable to start', icon: true });
  await userEvent.tab();
  const icon = screen.getByRole('img', { name: 'Error' });
  await expect.element(icon).toHaveFocus();
  await expect.element(icon).toHaveAccessibleDescription('Unable to start');
  await expect.element(page.getByRole('tooltip')).toBeVisible();
});

test.each([
  [400, false],
  [650, true],
])('a long error gets a tip of %i pixels', async (expected, wrapMessage) => {
  // With the icon at 900 of 1200 pixels, 650 fit to its left, and 400 centered above it would
  // reach from about 700 to 1100. A smaller window could narrow the tip and spoil the measurement.
  await page.viewport(1200, 600);
  // 20 times 30 characters make 600, enough text to fill the greatest width in both cases.
  const error = 'Unable to reach the registry. '.repeat(20);
  const screen = await render(ErrorMessage, { error, icon: true, wrapMessage });
  screen.container.style.cssText = 'position: fixed; left: 900px; top: 300px';
  screen.getByRole('img', { name: 'Error' }).element().focus();
  const tip = page.getByRole('tooltip');
  await expect.element(tip).toBeVisible();
  // Without a parent the width counts as 0, which fails the check below.
  const width = tip.element().parentElement?.offsetWidth ?? 0;
  expect(Math.abs(width - expected)).toBeLessThanOrEqual(2);
});

test('the compact form announces an error that comes, and none that was there before', async () => {
  const screen = await render(ErrorMessage, { error: 'Unable to start', icon: true });
  const alert = screen.getByRole('alert');
  // The locator searches anew at each use, so the same one finds nothing here and the new alert at
  // the end.
  expect(alert.elements()).toEqual([]);
  // The error has to go first: the same text coming back then counts as a new error, although it
  // was there at the start.
  await screen.rerender({ error: undefined });
  await screen.rerender({ error: 'Unable to start' });
  await expect.element(alert).toHaveAccessibleName('Unable to start');
});
