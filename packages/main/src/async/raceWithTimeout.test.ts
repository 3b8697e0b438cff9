/*
 * Checks the time limit with fake timers, and with real ones where a blocked process is the point.
 */
import { readFile } from 'node:fs/promises';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { raceWithTimeout } from './raceWithTimeout.ts';

beforeEach(() => {
  vi.useFakeTimers();
});

afterEach(() => {
  vi.useRealTimers();
});

test('settles as the operation does and leaves no timer behind', async () => {
  await expect(raceWithTimeout(Promise.resolve('done'), 1000)).resolves.toBe('done');
  await expect(raceWithTimeout(Promise.reject(new Error('its own')), 1000)).rejects.toThrow('its own');
  expect(vi.getTimerCount()).toBe(0);
});

test('fails when the time has passed', async () => {
  const race = raceWithTimeout(new Promise(() => {}), 1000, 'Listing images');
  // Attached before the time moves, or the rejection would have no handler when it comes.
  const failure = expect(race).rejects.toThrow('Listing images timed out after 1000ms');
  // The twentieth piece of 50 ms ends at 1000; the judgement follows in a `setImmediate`.
  await vi.advanceTimersByTimeAsync(1001);
  await failure;
});

test('time in which the process was blocked is not held against an operation', async () => {
  vi.useRealTimers();
  const race = raceWithTimeout(readFile(import.meta.filename, 'utf-8'), 200);
  const end = performance.now() + 500;
  // Blocks for 500 ms, which counts as one piece of 10 ms out of 20.
  while (performance.now() < end);
  await expect(race).resolves.toContain('not held against');
});
