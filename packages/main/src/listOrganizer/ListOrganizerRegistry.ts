/*
 * Stores a list of column ids with their enabled flags for each table, and builds the full items
 * from it on loading. Loading registers the table's setting on first use and remembers the columns
 * offered, which the defaults are later made from. Saving and resetting only write the setting,
 * and disposal takes the registrations back.
 */
import type { HandlersOf } from '@velkor-desktop/core-api/bridge/area';
import type { listOrganizer } from '@velkor-desktop/core-api/bridge/listOrganizer';
import { type Configuration, IConfigurationRegistry } from '@velkor-desktop/core-api/configuration';
import type { Disposable } from '@velkor-desktop/core-api/events/Disposable';
import type { ListOrganizerItem } from '@velkor-desktop/core-api/list-organizer-item';
import { inject, injectable, preDestroy } from 'inversify';

/**
 * Label and original position aren't stored, as toItem derives them from the id and the columns
 * offered.
 */
type StoredColumn = Pick<ListOrganizerItem, 'id' | 'enabled'>;

/** Remembers, in a hidden setting for each table, which columns the user wants to see and in what order. */
@injectable()
export class ListOrganizerRegistry implements HandlersOf<typeof listOrganizer> {
  /** The columns that each table offers. */
  readonly #columns = new Map<string, string[]>();
  readonly #registrations: Disposable[] = [];

  constructor(
    @inject(IConfigurationRegistry) private readonly configurationRegistry: IConfigurationRegistry,
  ) {}

  async loadListConfig(table: string, columns: string[]): Promise<ListOrganizerItem[]> {
    try {
      // Registers once for each table. The columns are noted only afterwards, so a registration
      // that throws is tried again at the next load.
      if (!this.#columns.has(table)) this.#registerSetting(table);
      this.#columns.set(table, columns);
      // Stored order is kept, and ids that the table no longer offers fall out. With `age`,
      // `image-name` stored and `image-name`, `status`, `age` offered, `status` is missing and
      // goes to the end, enabled.
      const stored = this.#settings.get<StoredColumn[]>(table, []).filter(({ id }) => columns.includes(id));
      const missing = columns.filter(column => !stored.some(({ id }) => id === column));
      return [...stored, ...missing.map(enabledColumn)].map(column => toItem(column, columns));
    } catch (error: unknown) {
      console.warn(`Failed to load list config for ${table}:`, error);
      return this.#defaultItems(table, columns);
    }
  }

  /**
   * The order of `items` is itself the user's order; there is no separate field for it.
   */
  async saveListConfig(table: string, items: ListOrganizerItem[]): Promise<void> {
    const stored: StoredColumn[] = items.map(({ id, enabled }) => ({ id, enabled }));
    await this.#settings.update(table, stored);
  }

  async resetListConfig(table: string, columns: string[]): Promise<ListOrganizerItem[]> {
    await this.#settings.update(table);
    return this.#defaultItems(table, columns);
  }

  /**
   * Gives an empty list for a table that hasn't been loaded yet.
   */
  getDefaultListConfig(table: string): StoredColumn[] {
    return (this.#columns.get(table) ?? []).map(enabledColumn);
  }

  @preDestroy()
  dispose(): void {
    // `splice(0)` empties the list while handing it over, so a second call disposes nothing twice.
    for (const registration of this.#registrations.splice(0)) registration.dispose();
  }

  /**
   * The section `list` plus a table's name as key must match the `list.` names that
   * #registerSetting uses.
   */
  get #settings(): Configuration {
    return this.configurationRegistry.getConfiguration('list');
  }

  #registerSetting(table: string): void {
    const registration = this.configurationRegistry.registerConfigurations([
      {
        id: 'preferences',
        title: 'List',
        type: 'object',
        properties: {
          [`list.${table}`]: {
            description: `Preferred list of columns for ${table}`,
            type: 'array',
            hidden: true,
          },
        },
      },
    ]);
    this.#registrations.push(registration);
  }

  /**
   * Columns noted by the last load win over those passed in, which serve when none were noted, for
   * example after a failed registration.
   */
  #defaultItems(table: string, columns: string[]): ListOrganizerItem[] {
    const known = this.#columns.get(table) ?? columns;
    return known.map(id => toItem(enabledColumn(id), known));
  }
}

const enabledColumn = (id: string): StoredColumn => ({ id, enabled: true });

/**
 * `image-name` becomes `Image Name`. The position comes from the offered columns, so it stays the
 * same however the user sorts them.
 */
function toItem({ id, enabled }: StoredColumn, columns: string[]): ListOrganizerItem {
  const words = id.split('-').map(word => word.charAt(0).toUpperCase() + word.slice(1));
  return { id, label: words.join(' '), enabled, originalOrder: columns.indexOf(id) };
}
