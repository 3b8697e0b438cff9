const EVENTS = ['keydown', 'keypress', 'keyup', 'pointerdown', 'mousedown', 'mouseup', 'click', 'dblclick'];

/** Long enough to see what is there now. */
export const GLANCE = 500;
/** Nobody reacts sooner: until then, a click was meant for what was there. */
const REACTION = 250;

export interface HoldOptions {
  /** In place of a glance. */
  until?: Promise<unknown>;
  /** The clicks that pass, by their `detail`: 0 for those of a key or a screen reader, 1 for single ones of the mouse. */
  passing?: 0 | 1;
}

const holds = new WeakMap<EventTarget, AbortController>();

/**
 * Keeps keys and clicks from what has taken another's place, since they may be meant for that. Somebody who goes on typing
 * hasn't seen it yet, and the second half of a double click is for what the first one hit.
 *
 * @param place the window, where something has come up over the whole page
 */
export function holdInput(place: Window | Element, { until, passing }: HoldOptions = {}): () => void {
  // Opened from there, a dialog covers what has moved, and takes the clicks.
  if (place instanceof Element && place.querySelector('[role=dialog]')) return () => {};
  const hold = new AbortController();
  const release = (): void => hold.abort();
  let timer: ReturnType<typeof setTimeout> | undefined;
  let isSeen = false;

  function wait(): void {
    clearTimeout(timer);
    if (!until) timer = setTimeout(release, GLANCE);
  }

  function drop(event: Event): void {
    if (event instanceof MouseEvent && (event.detail === passing || (isSeen && event.detail === 1))) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    if (event.type === 'keydown') wait();
  }

  // A control is pressed by a key, too, once it is clicked; other keys lead on from it.
  for (const name of place === window ? EVENTS : ['click'])
    place.addEventListener(name, drop, { capture: true, signal: hold.signal });
  holds.get(place)?.abort();
  holds.set(place, hold);
  const { style } = place instanceof HTMLElement ? place : document.documentElement;
  // The pointer shows it. Open menus take clicks all the same, which would go through to what is below, and drop them here.
  if (place === window || passing === 0) style.pointerEvents = 'none';
  const freePointer = (): void => void style.removeProperty('pointer-events');
  hold.signal.addEventListener('abort', freePointer);
  if (place !== window && !until) {
    setTimeout(() => {
      if (hold.signal.aborted) return;
      isSeen = true;
      freePointer();
    }, REACTION);
  }
  until?.then(release, release);
  wait();
  return release;
}

/** Whether anything is kept from it at present. */
export function isHeld(place: EventTarget): boolean {
  return holds.get(place)?.signal.aborted === false;
}
