/*
 * Holds the state of a dialog of cards: which are selected and which show their details, both as
 * indexes into the request's items. The constructor derives the layout and the initial sets from
 * the request, toggle changes the selection, and confirm or cancel ends the pick through the same
 * private step.
 */
import type { CustomPickRequest } from '@velkor-desktop/core-api/custom-pick';
import { SvelteSet } from 'svelte/reactivity';

/** Lets the user choose among cards. */
export class CustomPick {
  readonly columns: 2 | 3;
  /** The cards' details open beside them, for want of room. */
  readonly isFloating: boolean;
  readonly selected: SvelteSet<number>;
  /** The cards whose details are open. */
  readonly opened: SvelteSet<number>;

  constructor(
    readonly request: CustomPickRequest,
    private readonly close: () => void,
  ) {
    const { items, hideItemSections } = request;
    // Three columns, unless a single card would be left in the last row: 5 cards give 3 columns, 4
    // or 7 give 2.
    this.columns = items.length > 2 && items.length % 3 !== 1 ? 3 : 2;
    this.isFloating = items.length > 3;
    this.selected = new SvelteSet(items.flatMap(({ selected }, index) => (selected ? [index] : [])));
    this.opened = new SvelteSet(this.isFloating || hideItemSections ? [] : items.keys());
  }

  toggle(index: number): void {
    // Read before the set is cleared, so that choosing the only selected card again deselects it.
    const wasSelected = this.selected.has(index);
    if (!this.request.canSelectMany) this.selected.clear();
    if (wasSelected) this.selected.delete(index);
    else this.selected.add(index);
  }

  async confirm(): Promise<void> {
    // The set keeps the order of the clicks: cards 2 and then 0 are sent as 0, 2.
    const positions = [...this.selected].sort((a, b) => a - b);
    await this.#end(() => window.sendCustomPickItemsOnConfirmation(this.request.id, positions));
  }

  async cancel(): Promise<void> {
    await this.#end();
  }

  /** The dialog stays when its answer didn't arrive. */
  async #end(answer?: () => Promise<void>): Promise<void> {
    try {
      await answer?.();
      await window.closeCustomPick(this.request.id);
      this.close();
    } catch (error: unknown) {
      console.error(`Unable to answer the custom pick "${this.request.title ?? ''}"`, error);
    }
  }
}
