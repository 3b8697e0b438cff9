export { default as ChevronExpander } from './ChevronExpander.svelte';
export { default as ContainerIcon } from './ContainerIcon.svelte';
export { default as Icon } from './Icon.svelte';
export type { DrawingProps, IconDefinition, IconSize, IconType, ThemedIconImage } from './IconType.ts';
export { default as StarIcon } from './StarIcon.svelte';
