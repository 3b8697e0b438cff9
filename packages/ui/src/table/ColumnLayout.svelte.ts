import {
  type ListOrganizerItem,
  type ListOrganizerOrdering,
  orderItems,
} from '../layouts/ListOrganizerItem.ts';
import type { AnyColumn } from './Column.svelte.ts';
import type { StoredItem, TablePersistenceStorage } from './tablePersistence.svelte.ts';

interface ColumnLayoutOptions<T> {
  kind: string;
  columns: readonly AnyColumn<T>[];
  /** Where layouts are kept; without it the table shows its columns as they are. */
  storage: TablePersistenceStorage | undefined;
}

/** Which columns a table shows, and in which order. */
export class ColumnLayout<T> {
  readonly #getOptions: () => ColumnLayoutOptions<T>;
  /** Unknown until one was loaded or chosen: until then the columns stand as they are. */
  #items = $state.raw<readonly ListOrganizerItem[]>();
  #isLoading = $state(false);
  #isDisposed = false;

  columnOrdering = $state.raw<ListOrganizerOrdering>(new Map());

  /** Empty while the stored layout is on its way. */
  readonly columnItems = $derived.by(
    () => this.#items ?? (this.#isLoading ? [] : this.#getDefaultColumnItems()),
  );

  readonly visibleColumns: readonly AnyColumn<T>[] = $derived.by(() => {
    const { columns } = this.#getOptions();
    if (!this.#items) return columns;
    return orderItems(this.#items, this.columnOrdering)
      .filter(item => item.enabled)
      .flatMap(item => columns.find(column => column.title === item.id) ?? []);
  });

  /** The options are read anew at each use. */
  constructor(getOptions: () => ColumnLayoutOptions<T>) {
    this.#getOptions = getOptions;
  }

  async initializeColumns(): Promise<void> {
    const { kind, storage } = this.#getOptions();
    if (!storage) return;
    this.#isLoading = true;
    try {
      this.#setStoredItems(await storage.load(kind, this.#getColumnIds()));
    } catch (error) {
      // Nothing is saved now: the stored layout may still be good, and load the next time.
      console.error('Failed to load column configuration:', error);
      return;
    } finally {
      this.#isLoading = false;
    }
    if (!this.#isDisposed) await this.#saveColumnConfiguration();
  }

  handleColumnToggle(id: string, enabled: boolean): Promise<void> {
    this.#setItems(this.columnItems.map(item => (item.id === id ? { ...item, enabled } : item)));
    return this.#saveColumnConfiguration();
  }

  handleColumnOrderChange(ordering: ListOrganizerOrdering): Promise<void> {
    this.columnOrdering = new Map(ordering);
    this.#setItems(this.columnItems);
    return this.#saveColumnConfiguration();
  }

  async resetColumns(): Promise<void> {
    const { kind, storage } = this.#getOptions();
    let items: ListOrganizerItem[] = [];
    try {
      items = (await storage?.reset(kind, this.#getColumnIds())) ?? [];
    } catch (error) {
      const reason = error instanceof Error ? error.message : String(error);
      console.error(`Failed to reset column configuration in table ${kind}: ${reason}`);
    }
    this.columnOrdering = new Map();
    this.#setItems(items);
    await this.#saveColumnConfiguration();
  }

  /** A layout that arrives afterwards is not saved: a newer table may have changed it meanwhile. */
  dispose(): void {
    this.#isDisposed = true;
  }

  #setStoredItems(stored: readonly StoredItem[]): void {
    const ids = this.#getColumnIds();
    const items = stored.map(item => ({
      ...item,
      originalOrder: item.originalOrder ?? Math.max(0, ids.indexOf(item.id)),
    }));
    const isReordered = items.some((item, position) => item.originalOrder !== position);
    this.columnOrdering = new Map(isReordered ? items.map((item, position) => [item.id, position]) : []);
    this.#setItems(items);
  }

  #setItems(items: readonly ListOrganizerItem[]): void {
    this.#items = items.length > 0 ? items : undefined;
  }

  #getColumnIds(): string[] {
    return this.#getOptions().columns.map(column => column.title);
  }

  #getDefaultColumnItems(): ListOrganizerItem[] {
    return this.#getColumnIds().map((title, originalOrder) => ({
      id: title,
      label: title,
      enabled: true,
      originalOrder,
    }));
  }

  async #saveColumnConfiguration(): Promise<void> {
    const { kind, storage } = this.#getOptions();
    const items = orderItems(this.columnItems, this.columnOrdering);
    if (!storage || items.length === 0) return;
    try {
      await storage.save(
        kind,
        items.map(item => ({ ...item })),
      );
    } catch (error) {
      console.error('Failed to save column configuration:', error);
    }
  }
}
