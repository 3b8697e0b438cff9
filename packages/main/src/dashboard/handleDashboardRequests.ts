/*
 * Connects the page's requests about feature cards to `ExploreFeatures`, mapping `listFeatures` to
 * `downloadFeaturesList`, which has another name.
 */
import { exploreFeatures } from '@velkor-desktop/core-api/bridge/exploreFeatures';
import type { PageRequests } from '../ipc/PageRequests.ts';
import type { ExploreFeatures } from './ExploreFeatures.ts';

export function handleDashboardRequests(requests: PageRequests, features: ExploreFeatures): void {
  requests.answer(exploreFeatures, features, {
    listFeatures: () => features.downloadFeaturesList(),
  });
}
