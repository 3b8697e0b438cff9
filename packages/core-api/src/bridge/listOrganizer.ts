import type { ListOrganizerItem } from '../list-organizer-item.ts';
import { area } from './area.ts';
import { request } from './operation.ts';

type Columns = [listName: string, columnIds: string[]];

export const listOrganizer = area('list-organizer-registry', {
  loadListConfig: request<Columns, ListOrganizerItem[]>(),
  saveListConfig: request<[listName: string, items: ListOrganizerItem[]], void>(),
  /** Resolves with the columns as they are by default. */
  resetListConfig: request<Columns, ListOrganizerItem[]>(),
});
