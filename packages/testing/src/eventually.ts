import { vi } from 'vitest';

/** Waits until the assertions hold: engines take their time on a busy machine. */
export function eventually<Result>(assertions: () => Result | Promise<Result>): Promise<Result> {
  return vi.waitFor(assertions, { timeout: 60_000, interval: 20 });
}
