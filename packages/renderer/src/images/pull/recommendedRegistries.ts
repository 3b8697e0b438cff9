import type { RecommendedRegistry } from '@velkor-desktop/core-api/extension-recommendation';
import { writable } from 'svelte/store';
import { EventFedStore, keyFilteredEvent } from '../../stores/EventFedStore.ts';
import { extensionEvents } from '../../stores/extensionEvents.ts';
import { startedGate } from '../../stores/startedGate.ts';

/** Registries for whose images there is an extension that helps. */
export const recommendedRegistries = writable<RecommendedRegistry[]>([]);

new EventFedStore(
  'recommended registries',
  recommendedRegistries,
  startedGate(),
  [...extensionEvents, keyFilteredEvent('configuration-changed', ['extensions.ignoreRecommendations'])],
  ['extensions-already-started'],
  () => window.getRecommendedRegistries(),
).setupWithPause();
