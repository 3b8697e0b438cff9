/** Attached to what may be out of sight, such as the answer below a long form: scrolls there once it is shown. */
export function reveal(element: Element): void {
  element.scrollIntoView({ block: 'nearest' });
}
