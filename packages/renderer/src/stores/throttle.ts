/** Short enough to look immediate. */
const PAUSE = 200;

/** Throttles a function: the first call runs at once, and the last of those that follow closely once the pause is over. */
export function throttle<Args extends unknown[]>(
  work: (...args: Args) => void,
  pause = PAUSE,
): (...args: Args) => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let next: Args | undefined;

  return function call(...args) {
    if (timer) {
      next = args;
      return;
    }
    timer = setTimeout(() => {
      timer = undefined;
      const waiting = next;
      next = undefined;
      if (waiting) call(...waiting);
    }, pause);
    work(...args);
  };
}
