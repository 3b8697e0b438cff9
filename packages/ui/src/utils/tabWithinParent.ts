/** Moves the focus to the next control inside `parent`, or to the previous one with Shift, and never out of it. */
export function tabWithinParent(event: KeyboardEvent, parent: Element): void {
  event.preventDefault();

  const controls = [...parent.querySelectorAll<HTMLElement | SVGElement>('*')].filter(
    ({ tabIndex }) => tabIndex >= 0,
  );
  const focused = controls.findIndex(isFocused);
  const step = event.shiftKey ? -1 : 1;
  const start = focused < 0 && event.shiftKey ? 0 : focused;

  for (let distance = 1; distance <= controls.length; distance++) {
    const control = controls[(start + controls.length + step * distance) % controls.length];
    control?.focus();
    // Disabled and hidden controls refuse the focus.
    if (control && isFocused(control)) return;
  }
}

function isFocused(element: Element): boolean {
  return element === document.activeElement;
}
