/** An item of a list that draws only what is near the window. */
export interface ListedItem {
  /** Its identity: an item with the same object keeps its elements. */
  object: object;
  /** Under which its height is remembered when new data brings new objects. */
  key: string;
  /** The height to expect until it has been drawn. */
  height: number;
}
