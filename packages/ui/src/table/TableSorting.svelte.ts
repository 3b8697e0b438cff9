import type { AnyColumn } from './Column.svelte.ts';

// With the first comparison the browser loads the rules of the user's language: longer than sorting thousands of rows takes.
requestIdleCallback(() => 'a'.localeCompare('b'));

/** A column, by its title, with a direction. */
export interface ColumnOrder {
  title: string;
  isAscending: boolean;
}

/** By which column a table is sorted, and in which direction. */
export class TableSorting<T> {
  sortCol = $state.raw<AnyColumn<T>>();
  sortAscending = $state(true);

  constructor(columns: readonly AnyColumn<T>[], { title, isAscending }: Partial<ColumnOrder>) {
    const column = columns.find(column => column.title === title && column.info.comparator);
    if (column) this.sort(column);
    if (isAscending !== undefined) this.sortAscending = isAscending;
  }

  sort(column: AnyColumn<T>): void {
    if (!column.info.comparator) return;
    this.sortAscending =
      column === this.sortCol ? !this.sortAscending : column.info.initialOrder !== 'descending';
    this.sortCol = column;
  }

  /** The direction, of the column that the table is sorted by. */
  getOrder(column: AnyColumn<T>): 'ascending' | 'descending' | undefined {
    if (column !== this.sortCol) return undefined;
    return this.sortAscending ? 'ascending' : 'descending';
  }

  /** Objects that compare equal keep their order in both directions. */
  apply<Group extends { object: T }>(groups: readonly Group[]): readonly Group[] {
    const compare = this.sortCol?.info.comparator;
    if (!compare) return groups;
    return this.sortAscending
      ? groups.toSorted((first, second) => compare(first.object, second.object))
      : groups.toSorted((first, second) => -compare(first.object, second.object));
  }
}
