export { default as SettingsNavItem } from './SettingsNavItem.svelte';
