/*
 * Presses a button at 10, 10 under fake timers and counts how often the callback runs.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { longPress } from './longPress.ts';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => vi.useRealTimers());

// A move to 13, 14 is a distance of exactly 5, which the slop still allows; 16, 10 is 6 away and
// cancels.
test.each([
  ['held', undefined, 1],
  ['moved a little', () => new PointerEvent('pointermove', { clientX: 13, clientY: 14, bubbles: true }), 1],
  ['moved away', () => new PointerEvent('pointermove', { clientX: 16, clientY: 10, bubbles: true }), 0],
  ['released', () => new MouseEvent('mouseup'), 0],
])('a button that is %s', (_name, createEvent, calls) => {
  const callback = vi.fn();
  const button = document.createElement('button');
  document.body.append(button);
  const detach = longPress(callback)(button);
  button.dispatchEvent(new MouseEvent('mousedown', { clientX: 10, clientY: 10 }));
  // One millisecond short of the delay of 500.
  vi.advanceTimersByTime(499);
  if (createEvent) button.dispatchEvent(createEvent());
  expect(callback).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1000);
  expect(callback).toHaveBeenCalledTimes(calls);

  button.dispatchEvent(new MouseEvent('mousedown', { button: 2 }));
  // This press is still waiting when the attachment is removed, which has to stop its timer too.
  button.dispatchEvent(new MouseEvent('mousedown'));
  detach?.();
  vi.advanceTimersByTime(1000);
  expect(callback).toHaveBeenCalledTimes(calls);
  button.remove();
});
