/*
 * Mounts the three progress components in a real browser and checks what assistive technology is
 * told, how wide the bar is drawn and whether it moves. The theme is imported first, so that
 * measured widths and running animations come from real styles. Motion is read through the Web
 * Animations API, which lets a test count animations or set their time instead of waiting for it.
 */
import '../theme.css';
import type {} from '@vitest/browser-playwright';
import { expect, onTestFinished, test } from 'vitest';
import { cdp } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import LinearProgress from './LinearProgress.svelte';
import ProgressBar from './ProgressBar.svelte';
import Spinner from './Spinner.svelte';

test('LinearProgress names its bar, which has no value', async () => {
  const screen = await render(LinearProgress, { 'aria-label': 'Loading page', class: 'custom-class' });
  const bar = screen.getByRole('progressbar', { name: 'Loading page' });
  await expect.element(bar).toHaveAttribute('aria-valuemax', '100');
  await expect.element(bar).not.toHaveAttribute('aria-valuenow');
  expect(screen.container.firstElementChild).toHaveClass('custom-class');
  expect(bar.element().getAnimations()).toHaveLength(1);
});

// The label is rounded and the width is not: 42.4 gives 42%, 42.5 gives 43%. Below zero only the
// width is clamped, so -3 is still announced and labelled; above 100 nothing is clamped.
test.each([
  [0, '0%', 0],
  [42.4, '42%', 42.4],
  [42.5, '43%', 42.5],
  [-3, '-3%', 0],
  [130, '130%', 130],
])('ProgressBar shows %d percent', async (progress, label, filled) => {
  // A track of 100 px makes one percent one pixel, so the expected percentage can be compared with
  // the measured width directly.
  const screen = await render(ProgressBar, { progress, width: 'w-[100px]' });
  const bar = screen.getByRole('progressbar').element();
  expect(bar).toHaveAttribute('aria-valuenow', String(progress));
  expect(bar.getBoundingClientRect().width).toBeCloseTo(filled, 1);
  await expect.element(screen.getByText(label)).toBeVisible();
});

test('ProgressBar without an amount moves and shows no label', async () => {
  const screen = await render(ProgressBar, { 'aria-label': 'CPU usage' });
  const bar = screen.getByRole('progressbar').element();
  expect(bar).not.toHaveAttribute('aria-valuenow');
  expect(bar.getAnimations()).toHaveLength(1);
  expect(screen.container).toHaveTextContent('');
  expect(screen.container.firstElementChild).toHaveAttribute('aria-label', 'CPU usage');
});

test('where less motion is preferred, only the bar that would look full goes on moving', async () => {
  const prefer = (value: string) =>
    cdp().send('Emulation.setEmulatedMedia', { features: [{ name: 'prefers-reduced-motion', value }] });
  // The emulated preference belongs to the browser page and outlives the components, so it is
  // cleared when the test ends; otherwise later tests that count animations would find none.
  await prefer('reduce');
  onTestFinished(async () => {
    await prefer('');
  });
  await render(LinearProgress);
  const screen = await render(ProgressBar);
  // Both bars are found, in document order: the LinearProgress rendered first has stopped, the
  // ProgressBar still moves.
  const bars = screen.getByRole('progressbar').elements();
  expect(bars.map(bar => bar.getAnimations().length)).toEqual([0, 1]);
});

test('Spinner is a named status whose eight spokes turn by 45 degrees every 90 ms', async () => {
  const screen = await render(Spinner, { style: 'color: green;', label: 'Pulling' });
  const spinner = screen.getByRole('status', { name: 'Pulling' });
  await expect.element(spinner).toHaveAttribute('style', 'color: green;');
  const wheel = spinner.element().querySelector('g');
  expect(wheel?.querySelectorAll('line')).toHaveLength(8);
  const [turning] = wheel?.getAnimations() ?? [];
  turning?.pause();
  // The times lie just beside the steps: 89 and 91 around the first at 90 ms, 719 at the end of a
  // turn of 8 × 90 = 720 ms. There the wheel stands at 7 × 45 = 315 degrees, which atan2 reports
  // as -45.
  const angles = [0, 89, 91, 719].map(time => {
    if (turning) turning.currentTime = time;
    const { a, b } = new DOMMatrix(wheel ? getComputedStyle(wheel).transform : '');
    return Math.round((Math.atan2(b, a) * 180) / Math.PI);
  });
  expect(angles).toEqual([0, 0, 45, -45]);
});
