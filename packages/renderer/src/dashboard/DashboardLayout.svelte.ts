/*
 * Holds the user's choice and order of dashboard sections and keeps it in the given storage.
 * Loading refreshes the available sections first, then shows the stored items that still match
 * one. Toggling and reordering change the state at once and save afterwards. The module's `last`
 * outlives an instance, so the next one starts with the latest layout.
 */
import { type ListOrganizerItem, orderItems, type TablePersistenceStorage } from '@velkor-desktop/ui';
import { SvelteMap } from 'svelte/reactivity';
import type { dashboardSections } from './DashboardSections.svelte.ts';

const KIND = 'dashboard';

/** There at once when the user comes back, while it is read again. */
let last: readonly ListOrganizerItem[] = [];

/** Which sections the user wants to see, and in what order. */
export class DashboardLayout {
  items = $state<ListOrganizerItem[]>([]);
  /** Positions by section; empty while the sections stand in their original order. */
  readonly ordering = new SvelteMap<string, number>();
  /**
   * Joins the user's items with the sections available now; a disabled item, or one whose section
   * isn't available, yields an empty array that `flatMap` drops.
   */
  readonly shownSections = $derived.by(() => {
    const entries = new Map(this.sections.entries.map(entry => [entry.id, entry]));
    return this.#orderedItems.flatMap(({ id, enabled }) => (enabled && entries.get(id)) || []);
  });

  constructor(
    private readonly sections: Pick<typeof dashboardSections, 'entries' | 'names' | 'refresh'>,
    private readonly storage: TablePersistenceStorage | undefined,
  ) {
    if (last.length > 0) this.#show(last);
  }

  get #orderedItems(): ListOrganizerItem[] {
    return orderItems(this.items, this.ordering);
  }

  async load(): Promise<void> {
    try {
      await this.sections.refresh();
      // The names depend on the refresh above, so the order of these two calls matters.
      const stored = (await this.storage?.load(KIND, this.sections.names)) ?? [];
      this.#show(stored.map(item => ({ originalOrder: 0, ...item })));
    } catch (error: unknown) {
      console.error(`Failed to load dashboard configuration: ${error}`);
      // An empty list makes `#show` fall back to all available sections.
      this.#show([]);
    }
  }

  async toggle(id: string, enabled: boolean): Promise<void> {
    for (const item of this.items) if (item.id === id) item.enabled = enabled;
    await this.#save('toggle');
  }

  async reorder(ordering: ReadonlyMap<string, number>): Promise<void> {
    this.#order(ordering);
    await this.#save('order');
  }

  async reset(): Promise<void> {
    if (!this.storage) return;
    try {
      this.#show(await this.storage.reset(KIND, this.sections.names));
      await this.sections.refresh();
    } catch (error: unknown) {
      console.error(`Failed to reset dashboard layout: ${error}`);
    }
  }

  #show(stored: readonly ListOrganizerItem[]): void {
    const known = stored.filter(({ id }) => this.sections.names.includes(id));
    this.items =
      known.length > 0
        ? known
        : this.sections.entries.map(({ id, originalOrder }) => ({
            id,
            label: id,
            enabled: true,
            originalOrder,
          }));
    // Items stored with original orders 4, 3, 0 don't match their places 0, 1, 2, so their places
    // become the ordering.
    const isReordered = known.some(({ originalOrder }, position) => originalOrder !== position);
    this.#order(isReordered ? known.map(({ id }, position) => [id, position]) : []);
    last = $state.snapshot(this.#orderedItems);
  }

  #order(ordering: Iterable<readonly [id: string, position: number]>): void {
    // Clearing drops positions of sections that the new order lacks. The argument must be another
    // map than `ordering`, or it would be empty before it is read.
    this.ordering.clear();
    for (const [id, position] of ordering) this.ordering.set(id, position);
  }

  async #save(change: string): Promise<void> {
    // A plain copy, free of reactive proxies, and taken before saving, so that the layout lasts
    // for the session even if saving fails.
    last = $state.snapshot(this.#orderedItems);
    try {
      await this.storage?.save(KIND, [...last]);
    } catch (error: unknown) {
      console.error(`Failed to save dashboard configuration after ${change} change: ${error}`);
    }
  }
}
