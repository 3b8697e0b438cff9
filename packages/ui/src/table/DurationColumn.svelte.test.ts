/*
 * Checks the cell that shows an age in words and keeps it current with a timer. A fake clock
 * replaces waiting: it is moved by hand, and flushSync then brings the new text into the page
 * before it is read.
 */
import { flushSync } from 'svelte';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-svelte';
import DurationColumn from './DurationColumn.svelte';

const HOUR = 3_600_000;

beforeEach(() => {
  vi.useFakeTimers({ now: 10 * HOUR });
});
afterEach(() => {
  vi.useRealTimers();
});

test('keeps the age current for as long as it is shown', async () => {
  const { container, unmount } = await render(DurationColumn, { object: new Date(9.25 * HOUR) });
  expect(container.textContent).toBe('45 minutes');
  // The steps add up, from an age of 0.75 hours: 1.45, 1.5, 2.45 and 2.5. Hours are rounded, so
  // the text changes at each half.
  for (const [hours, age] of [
    [0.7, '1 hour'],
    [0.05, '2 hours'],
    [0.95, '2 hours'],
    [0.05, '3 hours'],
  ] as const) {
    vi.advanceTimersByTime(hours * HOUR);
    flushSync();
    expect(container.textContent).toBe(age);
  }
  await unmount();
  // A timer left behind would go on running for a cell that no longer exists.
  expect(vi.getTimerCount()).toBe(0);
});

test('is soon current again after the computer has slept', async () => {
  const { container } = await render(DurationColumn, { object: new Date(5 * HOUR) });
  expect(container.textContent).toBe('5 hours');
  // Moves the clock without firing timers, as sleep does. One minute later the text must be right,
  // although at 5 hours the next change was half an hour away; so no wait may be longer than that
  // minute.
  vi.setSystemTime(18 * HOUR);
  vi.advanceTimersByTime(60_000);
  flushSync();
  expect(container.textContent).toBe('13 hours');
});

test('shows nothing for what has no date, until it gets one', async () => {
  const { container, rerender } = await render(DurationColumn, { object: undefined });
  expect(container.textContent).toBe('');
  await rerender({ object: new Date(Number.NaN) });
  expect(container.textContent).toBe('');
  // Without a valid date there is nothing to keep current, so no timer may run; the next object
  // starts it afresh.
  expect(vi.getTimerCount()).toBe(0);
  await rerender({ object: new Date(9 * HOUR) });
  expect(container.textContent).toBe('1 hour');
});
