export { nextTooltipId } from './nextTooltipId.ts';
export { default as Tooltip } from './Tooltip.svelte';
export type { TooltipPlacement } from './TooltipPlacement.ts';
export { default as TooltipPopup } from './TooltipPopup.svelte';
export { addAriaDescribedBy, getTooltipAriaTarget, removeAriaDescribedBy } from './tooltipAria.ts';
export { type TipProvider, type TooltipOptions, tooltip } from './tooltipAttachment.svelte.ts';
export { resetTooltipHideCount, tooltipHidden } from './tooltipHidden.ts';
