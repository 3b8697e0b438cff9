/** Short enough to look immediate. */
const PAUSE = 200;

/** Does the work at the first of several calls in quick succession, and once more, with the last one's arguments, after them. */
export function gatherCalls<Args extends unknown[]>(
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
