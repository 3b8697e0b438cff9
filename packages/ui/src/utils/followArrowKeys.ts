/** Leads the focus through the entries of an open menu. */
export function followArrowKeys(event: KeyboardEvent, menu: Element): void {
  const entries = [...menu.querySelectorAll('button')].filter(entry => !entry.disabled);
  // It is -1 while no entry has the focus: down then leads to the first, up to the last. Both wrap
  // around at the ends.
  const focused = entries.findIndex(entry => entry.matches(':focus'));
  const last = entries.length - 1;
  const targets = new Map([
    ['ArrowDown', focused < last ? focused + 1 : 0],
    ['ArrowUp', focused > 0 ? focused - 1 : last],
    ['Home', 0],
    ['End', last],
  ]);
  const target = targets.get(event.key);
  // Other keys keep what they normally do.
  if (target === undefined) return;
  event.preventDefault();
  entries[target]?.focus();
}
