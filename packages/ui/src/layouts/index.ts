export { default as DetailsPage } from './DetailsPage.svelte';
export { default as FormPage } from './FormPage.svelte';
export { default as ListOrganizer } from './ListOrganizer.svelte';
export { type ListOrganizerItem, type ListOrganizerOrdering, orderItems } from './ListOrganizerItem.ts';
export { default as NavPage } from './NavPage.svelte';
export { default as Page } from './Page.svelte';
export { PagePlace } from './PagePlace.ts';
