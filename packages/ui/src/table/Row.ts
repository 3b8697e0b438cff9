/** The owner's record that a row shows; the table writes its `selected` flag. */
export interface RowObject {
  selected?: boolean;
  name?: string;
}

export interface RowInformation<T, Child = T> {
  /** Adds checkboxes; those of objects for which it answers false are disabled. */
  selectable?: (object: T | Child) => boolean;
  /** The tooltip of disabled checkboxes. */
  disabledText?: string | ((object: T | Child) => string);
  children?: (object: T) => Child[] | undefined;
  onClick?: (object: T, event: MouseEvent | KeyboardEvent) => void;
  /** Which rows take clicks; by default all, when there is an `onClick`. */
  clickable?: (object: T) => boolean;
}

/** Describes all rows of a table. */
export class Row<T, Child = T> {
  readonly info: RowInformation<T, Child>;

  constructor(info: RowInformation<T, Child>) {
    this.info = info;
  }
}
