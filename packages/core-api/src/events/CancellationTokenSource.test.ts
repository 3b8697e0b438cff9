/*
 * Covers the order of events around a cancellation: asking for the token afterwards, subscribing
 * before it and subscribing after it. Late listeners are called from a timer, so their test has to
 * wait a turn before it looks.
 */
import { expect, test, vi } from 'vitest';
import { CancellationTokenSource } from './CancellationTokenSource.ts';

/**
 * Timers of equal delay run in the order they were set, so this one resolves after those of
 * earlier late subscriptions.
 */
const nextTurn = (): Promise<void> => new Promise(resolve => setTimeout(resolve, 0));

test.each([
  ['cancel', (source: CancellationTokenSource) => source.cancel()],
  ['dispose', (source: CancellationTokenSource) => source.dispose(true)],
])('a token that is first asked for after %s is cancelled', (_, cancel) => {
  const source = new CancellationTokenSource();
  cancel(source);
  expect(source.token.isCancellationRequested).toBe(true);
});

test('listeners hear of a cancellation once', () => {
  const source = new CancellationTokenSource();
  const listener = vi.fn();
  source.token.onCancellationRequested(listener);
  source.cancel();
  // Cancels again, which the token ignores as it is cancelled already.
  source.dispose(true);
  expect(listener).toHaveBeenCalledOnce();
});

test('late listeners hear of it on the next turn, unless they no longer want to; their errors stay with them', async () => {
  const log = vi.spyOn(console, 'error').mockReturnValue();
  const source = new CancellationTokenSource();
  source.cancel();
  const [late, gone] = [vi.fn(), vi.fn()];
  source.token.onCancellationRequested(() => {
    throw new Error('careless');
  });
  source.token.onCancellationRequested(late);
  source.token.onCancellationRequested(gone).dispose();
  expect(late).not.toHaveBeenCalled();
  await nextTurn();
  expect(late).toHaveBeenCalledOnce();
  expect(gone).not.toHaveBeenCalled();
  // Only the throwing listener is logged; the disposed one never ran.
  expect(log).toHaveBeenCalledOnce();
  log.mockRestore();
});
