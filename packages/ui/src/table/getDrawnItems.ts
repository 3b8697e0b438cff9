export interface DrawnItem<Item> {
  item: Item;
  /** The height of what is left out before this item. */
  gap: number;
  /** Where the item ends in the list. */
  end: number;
}

/**
 * The items between `top` and `bottom`, and those at the positions `kept` wherever they lie.
 * Of a list that ends higher up, the end is drawn: the page will scroll there.
 *
 * @param offsets where each item begins, and at last where the list ends
 */
export function getDrawnItems<Item>(
  items: readonly Item[],
  offsets: readonly number[],
  { top, bottom }: { top: number; bottom: number },
  kept: readonly number[],
): DrawnItem<Item>[] {
  const total = offsets.at(-1) ?? 0;
  const start = Math.min(top, total - (bottom - top));
  const positions = new Set(kept);
  const first = offsets.findIndex(offset => offset > start) - 1;
  for (let position = Math.max(first, 0); (offsets[position] ?? bottom) < bottom; position += 1) {
    positions.add(position);
  }

  let end = 0;
  return [...positions]
    .sort((one, other) => one - other)
    .flatMap(position => {
      const item = items[position];
      const offset = offsets[position];
      if (!item || offset === undefined) return [];
      const gap = offset - end;
      end = offsets[position + 1] ?? total;
      return [{ item, gap, end }];
    });
}
