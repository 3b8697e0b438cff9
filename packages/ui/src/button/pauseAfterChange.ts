import type { Attachment } from 'svelte/attachments';

const PAUSE = 1000;

const pausedUntil = new WeakMap<Element, number>();
const actions = new WeakMap<Element, string>();

/** For a moment the button takes no click and no key, since they were meant for something else that was there before. */
export function pauseButton(button: HTMLElement): void {
  pausedUntil.set(button, performance.now() + PAUSE);
  button.addEventListener('click', hold, { capture: true });
}

/** For a button that does something else after a while, such as first starting and then stopping: it pauses at each change. */
export function pauseAfterChange(action: string): Attachment<HTMLElement> {
  return button => {
    const former = actions.get(button);
    actions.set(button, action);
    if (former !== undefined && former !== action) pauseButton(button);
  };
}

export function isPaused(element: Element): boolean {
  return performance.now() < (pausedUntil.get(element) ?? 0);
}

function hold(event: Event): void {
  if (!(event.currentTarget instanceof HTMLElement)) return;
  if (isPaused(event.currentTarget)) {
    event.preventDefault();
    event.stopImmediatePropagation();
  } else {
    event.currentTarget.removeEventListener('click', hold, { capture: true });
  }
}
