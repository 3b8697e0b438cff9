/*
 * Keeps the recommended registries in a store that is fed from the page's API, with the extension
 * events and one configuration key as its triggers.
 */
import type { RecommendedRegistry } from '@velkor-desktop/core-api/extension-recommendation';
import { writable } from 'svelte/store';
import { EventFedStore, keyFilteredEvent } from '../../stores/EventFedStore.ts';
import { extensionEvents } from '../../stores/extensionEvents.ts';

/** Registries for whose images there is an extension that helps. */
export const recommendedRegistries = writable<RecommendedRegistry[]>([]);

// Runs on import; nothing needs the instance afterwards, since readers use the store.
new EventFedStore({
  name: 'recommended registries',
  store: recommendedRegistries,
  events: [
    ...extensionEvents,
    keyFilteredEvent('configuration-changed', ['extensions.ignoreRecommendations']),
  ],
  load: () => window.getRecommendedRegistries(),
}).setupWithPause();
