import { onTestFinished, vi } from 'vitest';

/** Until the test ends, so many milliseconds pass between any two looks at the clock. */
export function letTimePass(milliseconds: number): void {
  let now = performance.now();
  const clock = vi.spyOn(performance, 'now').mockImplementation(() => {
    now += milliseconds;
    return now;
  });
  onTestFinished(() => clock.mockRestore());
}
