export { humanizeAge } from './humanizeAge.ts';
export { liveAge } from './liveAge.ts';
export { default as MiddleEllipsis } from './MiddleEllipsis.svelte';
