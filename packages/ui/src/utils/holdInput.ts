const EVENTS = ['keydown', 'keypress', 'keyup', 'pointerdown', 'mousedown', 'mouseup', 'click', 'dblclick'];

/** Long enough to see what is there now. */
export const GLANCE = 500;

export interface HoldOptions {
  /** In place of a glance. */
  until?: Promise<unknown>;
  /** The clicks that pass, by their `detail`: 0 for those of a key or a screen reader, 1 for single ones of the mouse. */
  passing?: 0 | 1;
}

const holds = new WeakMap<EventTarget, AbortController>();

/**
 * Keeps keys and clicks from what has taken another's place, since they may be meant for that. Somebody who goes on typing
 * hasn't seen it yet.
 *
 * @param place the window, where something has come up over the whole page
 */
export function holdInput(place: Window | Element, { until, passing }: HoldOptions = {}): () => void {
  const hold = new AbortController();
  const release = (): void => hold.abort();
  let timer: ReturnType<typeof setTimeout> | undefined;

  function wait(): void {
    clearTimeout(timer);
    if (!until) timer = setTimeout(release, GLANCE);
  }

  function drop(event: Event): void {
    if (event instanceof MouseEvent && event.detail === passing) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    if (event.type === 'keydown') wait();
  }

  // A control is pressed by a key, too, once it is clicked; other keys lead on from it.
  for (const name of place === window ? EVENTS : ['click'])
    place.addEventListener(name, drop, { capture: true, signal: hold.signal });
  holds.get(place)?.abort();
  holds.set(place, hold);
  if (place === window || passing === 0) {
    // The pointer shows it. Open menus take clicks all the same, which would go through to what is below, and drop them here.
    const { style } = place instanceof HTMLElement ? place : document.documentElement;
    style.pointerEvents = 'none';
    hold.signal.addEventListener('abort', () => void style.removeProperty('pointer-events'));
  }
  until?.then(release, release);
  wait();
  return release;
}

/** Whether anything is kept from it at present. */
export function isHeld(place: EventTarget): boolean {
  return holds.get(place)?.signal.aborted === false;
}
