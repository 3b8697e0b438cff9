import { SvelteMap } from 'svelte/reactivity';
import type { ListOrganizerItem } from '../layouts/ListOrganizerItem.ts';

/** Keeps one list of items per kind, in display order. Columns are known by their titles. */
export interface TablePersistenceStorage {
  load(kind: string, columnIds: string[]): Promise<StoredItem[]>;
  save(kind: string, items: ListOrganizerItem[]): Promise<void>;
  /** Forgets what was saved and answers with the default layout. */
  reset(kind: string, columnIds: string[]): Promise<ListOrganizerItem[]>;
}

/** A saved item may be older than the record of its original position. */
export type StoredItem = Omit<ListOrganizerItem, 'originalOrder'> & { originalOrder?: number };

class TablePersistence {
  /** Installed by the application, before it shows a table. */
  storage = $state.raw<TablePersistenceStorage>();
}

export const tablePersistence = new TablePersistence();

/** The keys of the collapsed rows by the table's kind, for as long as the page lives. */
export const collapsedStateMap = new SvelteMap<string, string[]>();

/** By how much rows are higher than expected, by the table's kind and their keys: of those that were there when it was left. */
export const extraHeightsMap = new Map<string, ReadonlyMap<string, number>>();
