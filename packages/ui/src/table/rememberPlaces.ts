import { holdInput } from '../utils/holdInput.ts';
import type { Anchor } from './findAnchors.ts';
import { getScroller } from './getScroller.ts';

/** Whether a move can be seen. Zoomed pages and larger letters give rows places between two pixels. */
const isMove = (distance: number): boolean => Math.abs(distance) > 2;

/**
 * For a list that is about to change. The returned function brings the first of the `anchors` that is still there back to where
 * it was, as far as the list can be scrolled. Rows that have moved nevertheless take no click for a moment: it was meant for
 * what was there. Keys go with the focus, which has moved, too.
 */
export function rememberPlaces(list: Element, anchors: readonly Anchor[]): () => void {
  const scroller = getScroller(list);
  const { scrollTop } = scroller;
  const getRows = (): [HTMLElement, number][] =>
    [...list.querySelectorAll<HTMLElement>('[role=row]')].map(row => [row, row.getBoundingClientRect().top]);

  const places = new Map(getRows());
  return () => {
    if (places.size === 0) return;
    // The browser has followed the focused row, wherever that went.
    scroller.scrollTop = scrollTop;
    const rows = getRows();
    const { scrollTop: start } = scroller;
    const kept = anchors.find(({ row }) => row.isConnected)?.row;
    if (kept) scroller.scrollTop += kept.getBoundingClientRect().top - (places.get(kept) ?? 0);
    const scrolled = scroller.scrollTop - start;
    for (const [row, top] of rows) {
      if (isMove(top - scrolled - (places.get(row) ?? Infinity))) holdInput(row, { passing: 0 });
    }
  };
}
