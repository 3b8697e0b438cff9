/*
 * Holds the searchable routes of extensions in a store that is filled through `window` and fed by
 * the event of their update.
 */
import type { NavigationSearchEntryInfo } from '@velkor-desktop/core-api/navigation-route';
import { writable } from 'svelte/store';
import { EventFedStore } from '../../stores/EventFedStore.ts';

/** The routes of extensions that the command palette finds. */
export const navigationSearchEntries = writable<NavigationSearchEntryInfo[]>([]);

new EventFedStore({
  name: 'navigation-search-entries',
  store: navigationSearchEntries,
  after: 'system-ready',
  events: ['navigation-searchable-route-update'],
  // Looked up on `window` at each load, so importing this module doesn't need it yet.
  load: () => window.getSearchableNavigationRoutes(),
}).setup();
