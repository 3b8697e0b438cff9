export { type AnyColumn, Column, Column as TableColumn, type ColumnInformation } from './Column.svelte.ts';
export { default as DurationColumn } from './DurationColumn.svelte';
export { Row, type RowInformation, type RowObject } from './Row.ts';
export { default as SimpleColumn } from './SimpleColumn.svelte';
export { default as Table } from './Table.svelte';
export type { ColumnOrder } from './TableSorting.svelte.ts';
export {
  collapsedStateMap,
  type TablePersistenceStorage,
  tablePersistence,
} from './tablePersistence.svelte.ts';
