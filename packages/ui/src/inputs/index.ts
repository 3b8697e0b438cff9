export { default as Input } from './Input.svelte';
export { default as NumberInput } from './NumberInput.svelte';
export { default as SearchInput } from './SearchInput.svelte';
