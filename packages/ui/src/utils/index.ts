export { isFontIconDefinition, isFontIconSize, isThemedIconImage } from './icon-utils.ts';
export { KeyboardUtils } from './KeyboardUtils.ts';
export { isDialogOpen, type Layer, openLayer, reachesPage } from './layers.ts';
export { tabWithinParent } from './tabWithinParent.ts';
