/*
 * Declares two requests: one lists the features to explore, the other closes a card by its id.
 */
import type { ExploreFeature } from '../explore-feature.ts';
import { area } from './area.ts';
import { request } from './operation.ts';

export const exploreFeatures = area('explore-features', {
  listFeatures: request<[], ExploreFeature[]>(),
  closeFeatureCard: request<[id: string], void>(),
});
