import type { MenuContribution } from '../menu.ts';
import type { MenuContext } from '../menu-context.ts';
import { area } from './area.ts';
import { request } from './operation.ts';

export const menus = area('menu-registry', {
  getContributedMenus: request<[menu: MenuContext], MenuContribution[]>(),
});
