/*
 * Checks the rows that describeEvents makes: first their order and age texts, then that a table
 * which shows them keeps up with the clock.
 */
import type { CoreV1Event } from '@kubernetes/client-node';
import { flushSync } from 'svelte';
import { expect, onTestFinished, test, vi } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { describeEvents } from './describeEvents.ts';
import KubeTable from './KubeTable.svelte';

const HOUR = 3_600_000;
const ago = (hours: number): Date => new Date(Date.now() - hours * HOUR);

const event = (reason: string, fields: Partial<CoreV1Event>): CoreV1Event => ({
  involvedObject: {},
  metadata: {},
  reason,
  ...fields,
});

test('events are told from the oldest on, with how often they came', () => {
  const events = [
    event('Started', { eventTime: ago(1), firstTimestamp: undefined }),
    event('BackOff', { lastTimestamp: ago(2), firstTimestamp: ago(26), count: 4 }),
    event('FailedScheduling', { eventTime: ago(30), series: { count: 9, lastObservedTime: ago(1.4) } }),
    event('Pulled', { lastTimestamp: ago(3), firstTimestamp: ago(3), count: 1 }),
  ];
  // The order follows when each was last seen: 3, 2, 1.4 and 1 hours ago. An age cell is a
  // function, so it is called to get its text.
  expect(
    describeEvents(events).map(([, reason, age]) => [reason, typeof age === 'function' && age()]),
  ).toEqual([
    ['Pulled', '3 hours'],
    ['BackOff', '2 hours (4x over 1 day)'],
    ['FailedScheduling', '1 hour (9x over 1 day)'],
    ['Started', '1 hour'],
  ]);
});

test('their ages go on while they are shown', async () => {
  // The clock has to be faked before ago() reads it.
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const events = [event('BackOff', { lastTimestamp: ago(1.4), firstTimestamp: ago(23.4), count: 4 })];
  const screen = await render(KubeTable, { label: 'events', titles: [], rows: describeEvents(events) });
  const text = () => screen.container.textContent;
  expect(text()).toContain('1 hour (4x over 23 hours)');
  // The ages grow to 1.4 + 0.6 = 2 hours and 23.4 + 0.6 = 24 hours, where the text turns to days.
  vi.advanceTimersByTime(0.6 * HOUR);
  // Applies Svelte's pending updates now, so that the text can be read without waiting.
  flushSync();
  expect(text()).toContain('2 hours (4x over 1 day)');
});
