/** A row in view, and how far the list is about to move it. */
export interface Anchor {
  row: HTMLElement;
  move: number;
}

/**
 * The rows in view that can be kept in their places when a list changes: first the one under the pointer, then those with which
 * the most others stay in view, from above. One with which most would leave it has gone its own way, such as to another status.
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
  const inView = rows.filter(({ row, place }) => isInView(place) || row.matches(':hover'));
  const anchors = inView
    .map(({ row, move }) => ({
      row,
      move,
      staying: inView.filter(other => isInView(other.place + other.move - move)).length,
    }))
    .filter(({ staying }) => 2 * staying >= inView.length)
    .toSorted((one, other) => other.staying - one.staying);
  return [...anchors.filter(({ row }) => row.matches(':hover')), ...anchors];
}
