import { writable } from 'svelte/store';
import type { EventFedStoreInfo } from './EventFedStore.ts';

const infos = writable<EventFedStoreInfo[]>([]);

/** Every event-fed store of the page, in the order of registration, one per name. */
export const eventStoreInfos = {
  subscribe: infos.subscribe,

  register(info: EventFedStoreInfo): void {
    infos.update(list => (list.some(({ name }) => name === info.name) ? list : [...list, info]));
  },

  /** Tells the subscribers that a store's descriptor changed. */
  publish(info: EventFedStoreInfo): void {
    infos.update(list => list.map(other => (other.name === info.name ? info : other)));
  },
};
