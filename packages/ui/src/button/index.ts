export type { ActionButtonType } from './ActionButtonType.ts';
export { default as Button } from './Button.svelte';
export { default as CloseButton } from './CloseButton.svelte';
export { default as Expandable } from './Expandable.svelte';
export { pauseAfterChange } from './pauseAfterChange.ts';
