import type { Attachment } from 'svelte/attachments';

const PAUSE = 1000;

const buttons = new WeakMap<Element, { action: string; pausedUntil: number }>();

/**
 * For a button that does something else after a while, such as first starting and then stopping: for a moment after the change
 * it takes no click and no key, since they were meant for what it did before.
 */
export function pauseAfterChange(action: string): Attachment<HTMLElement> {
  return button => {
    const known = buttons.get(button);
    if (known?.action !== action) {
      buttons.set(button, { action, pausedUntil: known ? performance.now() + PAUSE : 0 });
    }
    const hold = (event: Event): void => {
      if (!isPaused(button)) return;
      event.preventDefault();
      event.stopImmediatePropagation();
    };
    button.addEventListener('click', hold, { capture: true });
    return () => button.removeEventListener('click', hold, { capture: true });
  };
}

/** Whether it is a button that has just changed. */
export function isPaused(element: Element): boolean {
  return performance.now() < (buttons.get(element)?.pausedUntil ?? 0);
}
