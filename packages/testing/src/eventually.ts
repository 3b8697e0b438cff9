import { vi } from 'vitest';

/** Waits until the assertions hold. What follows an engine or a file by asking may look only every five seconds. */
export function eventually<Result>(assertions: () => Result | Promise<Result>): Promise<Result> {
  return vi.waitFor(assertions, { timeout: 3 * Number(process.env.TEST_PATIENCE ?? 20_000), interval: 20 });
}
