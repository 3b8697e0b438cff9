/*
 * Declares a single request that lists the registered icons.
 */
import type { IconInfo } from '../icon.ts';
import { area } from './area.ts';
import { request } from './operation.ts';

export const icons = area('iconRegistry', {
  listIcons: request<[], IconInfo[]>(),
});
