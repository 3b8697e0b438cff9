import { holdInput } from '../utils/holdInput.ts';
import { findShift, isMove } from './findShift.ts';
import { getScroller } from './getScroller.ts';

/**
 * For a list that is about to change. The returned function brings the rows in view back to where they were, as far as the list
 * can be scrolled. Those that have moved nevertheless take no click for a moment: it was meant for what was there. Keys go
 * with the focus, which has moved, too.
 */
export function rememberPlaces(list: Element): () => void {
  const scroller = getScroller(list);
  const { scrollTop } = scroller;
  const viewTop = Math.max(0, scroller.getBoundingClientRect().top);
  const getRows = (): [HTMLElement, number][] =>
    [...list.querySelectorAll<HTMLElement>('[role=row]')].map(row => [row, row.getBoundingClientRect().top]);
  const isInView = (place: number): boolean => place >= viewTop && place < innerHeight;

  const places = new Map(getRows());
  return () => {
    if (places.size === 0) return;
    // The browser has followed the focused row, wherever that went.
    scroller.scrollTop = scrollTop;
    const rows = getRows();
    const { scrollTop: start } = scroller;
    // At the very start of the list, what comes is to be seen.
    if (start > 0) {
      const moves = rows.flatMap(([row, top]) => {
        const place = places.get(row) ?? -1;
        return isInView(place) ? [top - place] : [];
      });
      scroller.scrollTop += findShift(moves, [...places.values()].filter(isInView).length);
    }
    const scrolled = scroller.scrollTop - start;
    for (const [row, top] of rows) {
      if (isMove(top - scrolled - (places.get(row) ?? Infinity))) holdInput(row, { passing: 0 });
    }
  };
}
