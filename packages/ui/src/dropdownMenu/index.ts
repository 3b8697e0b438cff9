import Item from './DropDownMenuItem.svelte';
import Items from './DropDownMenuItems.svelte';
import Menu from './DropdownMenu.svelte';

export { getClickPosition } from './getClickPosition.ts';

/** The menu button, with its rows as `DropdownMenu.Item` and its bare panel as `DropdownMenu.Items`. */
export const DropdownMenu = Object.assign(Menu, { Item, Items });
