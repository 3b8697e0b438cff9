import type { CoreV1Event } from '@kubernetes/client-node';
import { expect, test } from 'vitest';
import { describeEvents } from './describeEvents.ts';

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
    event('Pulled', { lastTimestamp: ago(3), firstTimestamp: ago(3), count: 1 }),
  ];
  expect(describeEvents(events).map(([, reason, age]) => [reason, age])).toEqual([
    ['Pulled', '3 hours'],
    ['BackOff', '2 hours (4x over 1 day)'],
    ['Started', '1 hour'],
  ]);
});
