import type { ListedItem } from './ListedItem.ts';
import type { RowGroup } from './TableRow.ts';

/** An object and its children as the table shows them. */
export interface CardLayout<T, Child> extends ListedItem {
  group: RowGroup<T, Child>;
  expanded: boolean;
  /** The position of the first row among all rows of the table, from 1. */
  rowIndex: number;
}

const ROW_HEIGHT = 48;
/** The border and the gap below. */
const CARD_MARGINS = 10;

export function layOutCards<T, Child>(
  rows: readonly RowGroup<T, Child>[],
  collapsed: readonly string[],
): { cards: CardLayout<T, Child>[]; rowCount: number } {
  const collapsedKeys = new Set(collapsed);
  let rowCount = 1; // the header
  const cards = rows.map(group => {
    const { id, key } = group;
    const expanded = !collapsedKeys.has(key);
    const count = expanded ? 1 + group.children.length : 1;
    const height = count * ROW_HEIGHT + CARD_MARGINS;
    const card = { id, key, height, group, expanded, rowIndex: rowCount + 1 };
    rowCount += count;
    return card;
  });
  return { cards, rowCount };
}
