/*
 * Declares two requests by theme id: the theme's colours, and the theme's own description.
 */
import type { ColorInfo, ThemeInfo } from '../color.ts';
import { area } from './area.ts';
import { request } from './operation.ts';

export const colors = area('colorRegistry', {
  listColors: request<[themeId: string], ColorInfo[]>(),
  getThemeInfo: request<[themeId: string], ThemeInfo>(),
});
