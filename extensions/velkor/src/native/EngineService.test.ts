/*
 * Checks the pauses between starts of the service with a fake clock and a program that fails on
 * demand. A caller that asks every second stands in for the extension, and the gaps between the
 * starts that get through are compared.
 */
import { process } from '@velkor-desktop/api';
import { startFakeApi } from '@velkor-desktop/api/testing';
import { expect, onTestFinished, test, vi } from 'vitest';
import { EngineService } from './EngineService.ts';

test('rests longer each time that the service ends soon, and says once why', async () => {
  vi.useFakeTimers();
  const log = vi.spyOn(console, 'error').mockReturnValue();
  onTestFinished(() => {
    vi.useRealTimers();
    log.mockRestore();
  });
  startFakeApi();
  const starts: number[] = [];
  let lasts = 0;
  process.exec = async (_program, _args, options) => {
    expect(options?.keptOutput).toBeLessThan(10_000);
    starts.push(performance.now() / 1000);
    await new Promise(resolve => setTimeout(resolve, lasts));
    throw new Error('no rights');
  };
  const service = new EngineService();
  const tryFor = async (seconds: number) => {
    // Only the record is emptied: the service keeps its pause from the last round.
    starts.length = 0;
    for (let second = 0; second < seconds; second++) {
      service.start();
      await vi.advanceTimersByTimeAsync(1000);
    }
    return starts.map((start, index) => Math.round(start - (starts[index - 1] ?? start)));
  };
  // Starts fall at 0, 5, 15, 35, 75, 135 and 195 seconds.
  expect(await tryFor(200)).toEqual([0, 5, 10, 20, 40, 60, 60]);
  expect(log).toHaveBeenCalledOnce();
  lasts = 120_000;
  // A run of 120 s outlasts the longest pause, so the next rest is 5 s again: 125 from start to
  // start.
  expect(await tryFor(400)).toEqual([0, 125, 125]);
});
