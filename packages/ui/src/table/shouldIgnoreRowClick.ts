/*
 * Decides by the place of a click: controls and places outside the row's direct cells keep it from
 * the row, leading cells let it through, and the others follow their column.
 */
import type { AnyColumn } from './Column.svelte.ts';

/** What answers to a click by itself. */
const INTERACTIVE_SELECTOR = [
  'button',
  'a',
  'input',
  'select',
  'textarea',
  'label',
  '[role="button"]',
  '[role="menuitem"]',
  '[role="checkbox"]',
  '[role="switch"]',
].join(',');

/** Whether a click inside a row is meant for something else than the row. */
export function shouldIgnoreRowClick(
  target: EventTarget | null,
  row: Element,
  columns: readonly AnyColumn<never>[],
  selectable: boolean,
): boolean {
  if (!(target instanceof Node) || target === row) return false;
  // A text node has no `closest`, so its parent is asked.
  const element = target instanceof Element ? target : target.parentElement;
  if (!element || element.closest(INTERACTIVE_SELECTOR)) return true;

  const cell = element.closest('[role="cell"]');
  const cells = [...row.children].filter(child => child.getAttribute('role') === 'cell');
  const position = cell ? cells.indexOf(cell) : -1;
  if (position < 0) return true;

  // The expander, and the selection if there is one, come before the columns: with both, position
  // 3 is `columns[1]`.
  const leadingCells = selectable ? 2 : 1;
  if (position < leadingCells) return false;
  const column = columns[position - leadingCells];
  return !column || column.info.excludeFromRowClick === true;
}
