import { area } from './area.ts';
import { request } from './operation.ts';

export const window = area('window', {
  windowMinimize: request<[], void>('minimize'),
  /** Restores a maximised window. */
  windowMaximize: request<[], void>('maximize'),
  windowClose: request<[], void>('close'),
  /** The desktop draws the window's frame, with its title and buttons; else the page does. */
  isWindowFramed: request<[], boolean>('isFramed'),
});
