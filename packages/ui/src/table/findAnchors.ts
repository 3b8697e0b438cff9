/** A row in view, and how far the list is about to move it. */
export interface Anchor {
  row: HTMLElement;
  move: number;
}

/**
 * The rows in view that can be kept in their places when a list changes: first the one under the pointer, then from above. One
 * with which most others would leave the view has gone its own way, such as to another status.
 *
 * @param moves how far each element of the list is about to move, and nothing for one that goes
 */
export function findAnchors(list: Element, moves: readonly (number | undefined)[]): Anchor[] {
  // The table's header covers what is scrolled behind it.
  const top = list.previousElementSibling?.getBoundingClientRect().bottom ?? 0;
  const isInView = (place: number): boolean => place > top && place < innerHeight;
  const rows = [...list.children].flatMap((element, position) => {
    const move = moves[position];
    if (move === undefined) return [];
    return [...element.querySelectorAll<HTMLElement>('[role=row]')].map(row => {
      const { y, height } = row.getBoundingClientRect();
      return { row, move, place: y + height / 2 };
    });
  });
  const inView = rows.filter(({ place }) => isInView(place));
  const anchors = inView.filter(anchor => {
    const staying = inView.filter(({ place, move }) => isInView(place + move - anchor.move));
    return 2 * staying.length >= inView.length;
  });
  return [...anchors.filter(({ row }) => row.matches(':hover')), ...anchors];
}
