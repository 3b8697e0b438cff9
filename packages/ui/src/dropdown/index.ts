export { default as Dropdown } from './Dropdown.svelte';
export type { Option } from './Option.ts';
