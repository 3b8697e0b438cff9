export { followArrowKeys } from './followArrowKeys.ts';
export { GLANCE, holdInput, isHeld } from './holdInput.ts';
export { isFontIconDefinition, isFontIconSize, isThemedIconImage } from './icon-utils.ts';
export { KeyboardUtils } from './KeyboardUtils.ts';
export { closeOnEscape, isDialogOpen, openLayer, reachesPage } from './layers.ts';
export { reveal } from './reveal.ts';
export { tabWithinParent } from './tabWithinParent.ts';
