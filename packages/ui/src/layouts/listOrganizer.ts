export { default as ListOrganizer } from './ListOrganizer.svelte';
export type { ListOrganizerItem, ListOrganizerOrdering } from './ListOrganizerItem.ts';
