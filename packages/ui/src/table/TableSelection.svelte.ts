import type { Row, RowObject } from './Row.ts';

/** A top-level object with its child objects. */
export interface RowGroup<T, Child> {
  object: T;
  children: readonly Child[];
}

/** Which objects are selected. Their owner reads it from the `selected` flags that this class writes. */
export class TableSelection<T extends RowObject, Child extends RowObject> {
  readonly #getGroups: () => readonly RowGroup<T, Child>[];
  readonly #getRow: () => Row<T, Child>;

  readonly #items = $derived.by(() => {
    const items: (T | Child)[] = [];
    for (const { object, children } of this.#getGroups()) {
      items.push(object);
      if (children.length > 0) items.push(...children);
    }
    return items;
  });

  /** Follows the flags that new data brings, and in between the user's choice. */
  selectedItems: ReadonlySet<T | Child> = $derived.by(
    () => new Set(this.#items.filter(item => item.selected)),
  );
  readonly selectableItems: readonly (T | Child)[] = $derived.by(() => {
    const { selectable } = this.#getRow().info;
    return selectable ? this.#items.filter(item => selectable(item)) : [];
  });
  readonly selectedCount = $derived.by(
    () => this.selectableItems.filter(item => this.selectedItems.has(item)).length,
  );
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

  toggleAll(selected: boolean): void {
    this.#setSelected(this.selectableItems, selected);
  }

  /** Children follow their parent, selectable or not. */
  objectChecked({ object, children }: RowGroup<T, Child>, selected: boolean): void {
    this.#setSelected([object, ...children], selected);
  }

  childChecked(child: Child, selected: boolean): void {
    this.#setSelected([child], selected);
  }

  #setSelected(items: readonly (T | Child)[], selected: boolean): void {
    const selectedItems = new Set(this.selectedItems);
    for (const item of items) {
      item.selected = selected;
      if (selected) selectedItems.add(item);
      else selectedItems.delete(item);
    }
    this.selectedItems = selectedItems;
  }
}
