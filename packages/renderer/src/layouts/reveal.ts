/** Attached to what a long form answers below its buttons: scrolls there once it is shown. */
export function reveal(element: Element): void {
  element.scrollIntoView({ block: 'nearest' });
}
