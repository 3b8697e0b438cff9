/*
 * Picks the element that a tooltip describes, and edits the ids in its `aria-describedby` one at a
 * time, leaving those of others in place.
 */
import { FOCUSABLE } from '../utils/focusable.ts';

/** The element that assistive technology reads when the focus is on or inside `root`. */
export function getTooltipAriaTarget(root: Element): Element {
  return root.querySelector(FOCUSABLE) ?? root;
}

/**
 * A missing or blank attribute gives an empty list.
 */
function getIds(element: Element): string[] {
  return element.getAttribute('aria-describedby')?.split(/\s+/).filter(Boolean) ?? [];
}

export function addAriaDescribedBy(element: Element, id: string): void {
  const ids = getIds(element);
  // Adding twice leaves one entry, so a single removal is enough.
  if (ids.includes(id)) return;
  element.setAttribute('aria-describedby', [...ids, id].join(' '));
}

export function removeAriaDescribedBy(element: Element, id: string): void {
  const ids = getIds(element);
  if (!ids.includes(id)) return;
  const others = ids.filter(other => other !== id);
  // The attribute goes with its last id.
  if (others.length > 0) element.setAttribute('aria-describedby', others.join(' '));
  else element.removeAttribute('aria-describedby');
}
