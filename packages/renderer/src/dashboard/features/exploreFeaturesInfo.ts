import type { ExploreFeature } from '@velkor-desktop/core-api/explore-feature';
import { writable } from 'svelte/store';
import { EventFedStore } from '../../stores/EventFedStore.ts';

/** Cards that point to features. */
export const exploreFeaturesInfo = writable<ExploreFeature[]>([]);

new EventFedStore({
  name: 'exploreFeatures',
  store: exploreFeaturesInfo,
  events: ['explore-features-loaded', 'provider-change', 'provider-container-connection-update-status'],
  pageEvents: ['update-explore-features'],
  load: () => window.listFeatures(),
  // Each load asks the engines, and an engine that is found sends several events.
}).setupWithDebounce(50, 1000);
