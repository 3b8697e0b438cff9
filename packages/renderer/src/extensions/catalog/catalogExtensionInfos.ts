import type { CatalogExtension } from '@velkor-desktop/core-api/catalog-extension';
import { writable } from 'svelte/store';
import { EventFedStore } from '../../stores/EventFedStore.ts';

/** The main process asks the catalog's site no more often. */
const REFRESH_INTERVAL = 14_400_000;

/** What the remote catalog offers. */
export const catalogExtensionInfos = writable<CatalogExtension[]>([]);

/** Whether the catalog has answered, or couldn't be had: its site may be slow. */
export const isCatalogRead = writable(false);

const info = new EventFedStore({
  name: 'catalog extensions',
  store: catalogExtensionInfos,
  after: 'system-ready',
  events: ['refresh-catalog'],
  load: () => window.getCatalogExtensions().finally(() => isCatalogRead.set(true)),
}).setup();

setInterval(() => {
  info.fetch().catch((error: unknown) => console.error('Unable to fetch catalog extensions', error));
}, REFRESH_INTERVAL);
