/*
 * Fills the store of featured extensions with what `window.getFeaturedExtensions` returns, naming
 * `system-ready` as the event to wait for and the shared `extensionEvents` as the ones that
 * concern it.
 */
import type { FeaturedExtension } from '@velkor-desktop/core-api/featured-extension';
import { writable } from 'svelte/store';
import { EventFedStore } from '../../stores/EventFedStore.ts';
import { extensionEvents } from '../../stores/extensionEvents.ts';

/** The extensions that the product features. */
export const featuredExtensionInfos = writable<FeaturedExtension[]>([]);

new EventFedStore({
  name: 'feat extensions',
  store: featuredExtensionInfos,
  after: 'system-ready',
  events: extensionEvents,
  load: () => window.getFeaturedExtensions(),
}).setup();
