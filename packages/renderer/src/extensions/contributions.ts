/*
 * Feeds the store of Docker Desktop pages from `window.listContributions`, with the registering
 * and unregistering of a contribution as the events that concern it.
 */
import type { ContributionInfo } from '@velkor-desktop/core-api/contribution-info';
import { writable } from 'svelte/store';
import { EventFedStore } from '../stores/EventFedStore.ts';

/** The pages of the installed Docker Desktop extensions. */
export const contributions = writable<ContributionInfo[]>([]);

new EventFedStore({
  name: 'contributions',
  store: contributions,
  after: 'system-ready',
  events: ['contribution-register', 'contribution-unregister'],
  load: () => window.listContributions(),
}).setup();
