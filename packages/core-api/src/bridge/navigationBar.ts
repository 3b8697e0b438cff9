import type { NavigationItemState } from '../navigation-item-state.ts';
import { area } from './area.ts';
import { request } from './operation.ts';

/** The main window answers this itself. */
export const navigationBar = area('navigation', {
  sendNavigationItems: request<[items: NavigationItemState[]], void>({ reply: 'plain' }),
});
