import type { Attachment } from 'svelte/attachments';

/**
 * Runs the callback when a mouse button is held down on the element: `<button {@attach longPress(showHistory)}>`.
 * @param slop how far, in px, the pointer may wander meanwhile
 */
export function longPress(callback: () => void, button = 0, delay = 500, slop = 5): Attachment<HTMLElement> {
  return element => {
    let press: AbortController | undefined;
    const cancel = (): void => press?.abort();

    function start({ button: pressed, clientX, clientY }: MouseEvent): void {
      if (pressed !== button) return;
      cancel();
      press = new AbortController();
      const { signal } = press;
      const timer = setTimeout(() => {
        cancel();
        callback();
      }, delay);
      signal.addEventListener('abort', () => clearTimeout(timer));
      window.addEventListener(
        'pointermove',
        move => {
          if (Math.hypot(move.clientX - clientX, move.clientY - clientY) > slop) cancel();
        },
        { signal },
      );
    }

    const listeners = new AbortController();
    const { signal } = listeners;
    element.addEventListener('mousedown', start, { signal });
    for (const end of ['mouseup', 'pointerleave', 'pointercancel']) {
      element.addEventListener(end, cancel, { signal });
    }
    return () => {
      cancel();
      listeners.abort();
    };
  };
}
