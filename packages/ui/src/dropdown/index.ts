export { default as Dropdown } from './Dropdown.svelte';
export { handleDropdownKey } from './handleDropdownKey.ts';
export type { Option } from './Option.ts';
