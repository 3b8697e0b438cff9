import type { ExploreFeature } from '@velkor-desktop/core-api/explore-feature';
import { writable } from 'svelte/store';
import { EventFedStore } from '../../stores/EventFedStore.ts';
import { startedGate } from '../../stores/startedGate.ts';

/** Cards that point to features. */
export const exploreFeaturesInfo = writable<ExploreFeature[]>([]);

new EventFedStore(
  'exploreFeatures',
  exploreFeaturesInfo,
  startedGate('explore-features-loaded'),
  ['explore-features-loaded', 'provider-change', 'provider-container-connection-update-status'],
  ['update-explore-features', 'extensions-already-started'],
  () => window.listFeatures(),
  // Each load asks the engines, and an engine that is found sends several events.
).setupWithDebounce(50, 1000);
