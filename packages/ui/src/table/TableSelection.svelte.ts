import { untrack } from 'svelte';
import type { Row, RowObject } from './Row.ts';
import type { RowGroup, RowId, TableRow } from './TableRow.ts';

/** Always the same list, so that owners have nothing to follow as long as nothing is selected. */
const NONE: readonly never[] = [];

/** Which rows are selected. The owner of their objects reads it from the `selected` flags that this class writes. */
export class TableSelection<T extends RowObject, Child extends RowObject> {
  readonly #getGroups: () => readonly RowGroup<T, Child>[];
  readonly #getRow: () => Row<T, Child>;
  /** What new objects without a flag take over. */
  #latest: ReadonlySet<RowId> = new Set();
  /** The objects that bear the flag. */
  #flagged: ReadonlySet<T | Child> = new Set();

  readonly #items = $derived.by(() => {
    const items: TableRow<T | Child>[] = [];
    for (const group of this.#getGroups()) {
      items.push(group);
      if (group.children.length > 0) items.push(...group.children);
    }
    return items;
  });

  /** Follows the flags that new data brings, and in between the user's choice. */
  selectedItems: ReadonlySet<RowId> = $derived.by(() => {
    const selectedItems = new Set<RowId>();
    const latest = this.#latest;
    const follow = ({ object, id }: TableRow<T | Child>): void => {
      if (object.selected ?? latest.has(id)) selectedItems.add(id);
    };
    for (const group of this.#getGroups()) {
      follow(group);
      if (group.children.length > 0) group.children.forEach(follow);
    }
    this.#latest = selectedItems;
    return selectedItems;
  });
  readonly selectableItems: readonly TableRow<T | Child>[] = $derived.by(() => {
    const { selectable } = this.#getRow().info;
    return selectable ? this.#items.filter(({ object }) => selectable(object)) : [];
  });
  readonly selectedObjects: readonly (T | Child)[] = $derived.by(() => {
    // The rows of a long table are looked through only when there is something to find.
    if (this.selectedItems.size === 0) return NONE;
    return this.selectableItems.filter(({ id }) => this.selectedItems.has(id)).map(({ object }) => object);
  });
  readonly selectedCount = $derived.by(() => this.selectedObjects.length);
  readonly selectedAllCheckboxes = $derived.by(
    () => this.selectedCount > 0 && this.selectedCount === this.selectableItems.length,
  );
  readonly hasSelectedItems = $derived.by(() => this.selectedCount > 0);
  readonly isDisabled = $derived.by(() => {
    const { selectable } = this.#getRow().info;
    return !selectable || !this.#getGroups().some(({ object }) => selectable(object));
  });

  constructor(getGroups: () => readonly RowGroup<T, Child>[], getRow: () => Row<T, Child>) {
    this.#getGroups = getGroups;
    this.#getRow = getRow;
  }

  /**
   * Tells the owner of new objects which of them took the selection over. Those that leave the table, as in a search, lose
   * it: otherwise some would come back selected and others not.
   */
  writeFlags(): void {
    const { selectedItems } = this;
    if (selectedItems.size === 0 && this.#flagged.size === 0) return;
    untrack(() => {
      const flagged = new Set(
        this.#items.filter(({ id }) => selectedItems.has(id)).map(({ object }) => object),
      );
      for (const object of flagged) if (!object.selected) object.selected = true;
      for (const object of this.#flagged) if (!flagged.has(object)) object.selected = false;
      this.#flagged = flagged;
    });
  }

  dispose(): void {
    for (const object of this.#flagged) object.selected = false;
  }

  toggleAll(selected: boolean): void {
    this.#setSelected(this.selectableItems, selected);
  }

  /** Children follow their parent, selectable or not. */
  objectChecked(group: RowGroup<T, Child>, selected: boolean): void {
    this.#setSelected([group, ...group.children], selected);
  }

  childChecked(child: TableRow<Child>, selected: boolean): void {
    this.#setSelected([child], selected);
  }

  #setSelected(items: readonly TableRow<T | Child>[], selected: boolean): void {
    const selectedItems = new Set(this.selectedItems);
    for (const { object, id } of items) {
      object.selected = selected;
      if (selected) selectedItems.add(id);
      else selectedItems.delete(id);
    }
    this.#latest = selectedItems;
    this.selectedItems = selectedItems;
  }
}
