/*
 * Checks start times against a fixed clock, so that the expected dates can be written out: two
 * weeks before noon on 1 March 2026 is noon on 15 February.
 */
import { expect, test } from 'vitest';
import { startFromStatus } from './startFromStatus.ts';

const now = new Date('2026-03-01T12:00:00Z');

test.each([
  ['Up 5 minutes', '2026-03-01T11:55:00.000Z'],
  ['Up 5 minutes (healthy)', '2026-03-01T11:55:00.000Z'],
  ['Up About an hour', '2026-03-01T11:00:00.000Z'],
  ['Up About a minute (health: starting)', '2026-03-01T11:59:00.000Z'],
  ['Up Less than a second', '2026-03-01T11:59:59.000Z'],
  ['Up 2 weeks', '2026-02-15T12:00:00.000Z'],
  ['Exited (0) 5 minutes ago', ''],
  ['', ''],
])('%s', (status, start) => {
  expect(startFromStatus(status, now)).toBe(start);
});
