import type { NavigationSearchEntryInfo } from '@velkor-desktop/core-api/navigation-route';
import { writable } from 'svelte/store';
import { EventFedStore } from '../../stores/EventFedStore.ts';

/** The routes of extensions that the command palette finds. */
export const navigationSearchEntries = writable<NavigationSearchEntryInfo[]>([]);

new EventFedStore(
  'navigation-search-entries',
  navigationSearchEntries,
  () => true,
  ['navigation-searchable-route-update'],
  ['system-ready'],
  () => window.getSearchableNavigationRoutes(),
).setup();
