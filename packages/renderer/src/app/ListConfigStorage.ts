/*
 * Hands the requests of a table on to functions of the window; nothing is cached or caught here,
 * so a failure reaches the caller.
 */
import type { ListOrganizerItem } from '@velkor-desktop/core-api/list-organizer-item';
import type { TablePersistenceStorage } from '@velkor-desktop/ui';

/** Keeps the column layouts of the tables in the settings. */
export class ListConfigStorage implements TablePersistenceStorage {
  load(kind: string, columnIds: string[]): Promise<ListOrganizerItem[]> {
    return window.loadListConfig(kind, columnIds);
  }

  save(kind: string, items: ListOrganizerItem[]): Promise<void> {
    return window.saveListConfig(kind, items);
  }

  /**
   * Unlike a save, this answers with the layout that holds afterwards.
   */
  reset(kind: string, columnIds: string[]): Promise<ListOrganizerItem[]> {
    return window.resetListConfig(kind, columnIds);
  }
}
