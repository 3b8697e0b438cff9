import type { RowId } from './TableRow.ts';

/** An item of a list that draws only what is near the window. */
export interface ListedItem {
  /** An item with the same id keeps its elements. */
  id: RowId;
  /** Under which its height is remembered. */
  key: string;
  /** The height to expect until it has been drawn. */
  height: number;
}
