const EVENTS = ['keydown', 'keypress', 'keyup', 'pointerdown', 'mousedown', 'mouseup', 'click', 'dblclick'];

/** Long enough to see what has come up. */
const GLANCE = 500;
/** Whoever types makes no longer pause between two keys. */
const TYPING_PAUSE = 300;

/** Keeps keys and clicks from the whole page as long as the user may mean what was there before. */
export function withholdInput(onEnd: () => void): () => void {
  let end = performance.now() + GLANCE;
  let timer = setTimeout(finish, GLANCE);

  function withhold(event: Event): void {
    event.preventDefault();
    event.stopImmediatePropagation();
    if (event.type !== 'keydown') return;
    const now = performance.now();
    end = Math.max(end, now + TYPING_PAUSE);
    clearTimeout(timer);
    timer = setTimeout(finish, end - now);
  }

  function stop(): void {
    clearTimeout(timer);
    for (const name of EVENTS) window.removeEventListener(name, withhold, { capture: true });
  }

  function finish(): void {
    stop();
    onEnd();
  }

  for (const name of EVENTS) window.addEventListener(name, withhold, { capture: true });
  return stop;
}
