/** An entry of a list whose entries the user can hide and move. */
export interface ListOrganizerItem {
  id: string;
  label: string;
  enabled: boolean;
  /** The position in the default order. */
  originalOrder: number;
}

/** Positions by item id; without any, the original order holds. */
export type ListOrganizerOrdering = ReadonlyMap<string, number>;

export function orderItems(
  items: readonly ListOrganizerItem[],
  ordering: ListOrganizerOrdering,
): ListOrganizerItem[] {
  const position = (item: ListOrganizerItem): number => ordering.get(item.id) ?? item.originalOrder;
  return items.toSorted((first, second) => position(first) - position(second));
}

export function moveItem(items: readonly ListOrganizerItem[], from: number, to: number): ListOrganizerItem[] {
  const moved = [...items];
  moved.splice(to, 0, ...moved.splice(from, 1));
  return moved;
}
