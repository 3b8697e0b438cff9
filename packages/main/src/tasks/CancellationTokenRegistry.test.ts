/*
 * Checks that cancelling reaches the tokens of one id, whenever they are fetched, and no others.
 */
import { expect, test } from 'vitest';
import { CancellationTokenRegistry } from './CancellationTokenRegistry.ts';

test('cancels what has started with an id, and what starts with it later', () => {
  const registry = new CancellationTokenRegistry();
  const [id, other] = [registry.createCancellationTokenSource(), registry.createCancellationTokenSource()];
  const started = registry.getToken(id);
  registry.cancel(id);
  // Cancelling twice must do no harm.
  registry.cancel(id);
  expect(started?.isCancellationRequested).toBe(true);
  expect(registry.getToken(id)?.isCancellationRequested).toBe(true);
  expect(registry.getToken(other)?.isCancellationRequested).toBe(false);
  // The third source gets 3 although the first is cancelled: ids aren't used again.
  expect(registry.createCancellationTokenSource()).toBe(3);
});
