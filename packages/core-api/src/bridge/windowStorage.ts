import { area } from './area.ts';
import { request } from './operation.ts';

/** The texts that say where the page is. */
export const ROUTE_KEYS = ['last-route', 'settings-page'] as const;

/** What a page leaves to the next one of its window, when it is loaded anew or its browser has failed. */
export const windowStorage = area('window-storage', {
  readWindowStorage: request<[], Record<string, string>>(),
  writeWindowStorage: request<[key: string, text: string], void>(),
});
