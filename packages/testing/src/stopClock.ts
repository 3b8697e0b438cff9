import { onTestFinished, vi } from 'vitest';

/**
 * Until the test has ended, time passes in a page only as it says. Vitest would let it pass while an action is under way, too,
 * which takes long on a busy machine.
 */
export function stopClock(): void {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] });
  const isFaked = vi.spyOn(vi, 'isFakeTimers').mockReturnValue(false);
  onTestFinished(() => {
    isFaked.mockRestore();
    vi.useRealTimers();
  });
}
