export { default as EmptyScreen } from './EmptyScreen.svelte';
export { default as FilteredEmptyScreen } from './FilteredEmptyScreen.svelte';
