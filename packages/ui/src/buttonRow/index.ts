export { default as ButtonRow } from './ButtonRow.svelte';
