import { FOCUSABLE } from './focusable.ts';

/**
 * Moves the focus to the next control inside `parent`, or to the previous one with Shift, and never out of it. A text that
 * scrolls is one, too, unless a control in it can scroll it.
 *
 * @param from the control that has the focus, or had it last
 */
export function tabWithinParent(event: KeyboardEvent, parent: Element, from = document.activeElement): void {
  event.preventDefault();

  const controls = [...parent.querySelectorAll<HTMLElement | SVGElement>('*')].filter(
    element =>
      element.tabIndex >= 0 ||
      (element.scrollHeight > element.clientHeight && !element.querySelector(FOCUSABLE)),
  );
  const focused = controls.findIndex(control => control.isSameNode(from));
  const step = event.shiftKey ? -1 : 1;
  const start = focused < 0 && event.shiftKey ? 0 : focused;

  for (let distance = 1; distance <= controls.length; distance++) {
    const control = controls[(start + controls.length + step * distance) % controls.length];
    control?.focus();
    // Disabled and hidden controls refuse the focus, and so does what neither scrolls nor is a control.
    if (control && isFocused(control)) return;
  }
}

function isFocused(element: Element): boolean {
  return element === document.activeElement;
}
