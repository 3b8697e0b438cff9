/*
 * Declares a single request that fetches the help menu's items.
 */
import type { HelpMenuItem } from '../help-menu-item.ts';
import { area } from './area.ts';
import { request } from './operation.ts';

export const helpMenu = area('help-menu', {
  helpMenuGetItems: request<[], HelpMenuItem[]>('getItems'),
});
