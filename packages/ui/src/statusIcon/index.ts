export { default as StatusIcon } from './StatusIcon.svelte';
