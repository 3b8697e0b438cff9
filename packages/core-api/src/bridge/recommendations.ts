import type { ExtensionBanner, RecommendedRegistry } from '../extension-recommendation.ts';
import { area } from './area.ts';
import { request } from './operation.ts';

export const recommendations = area('recommended', {
  /** At most one. */
  getExtensionBanners: request<[], ExtensionBanner[]>(),
  getRecommendedRegistries: request<[], RecommendedRegistry[]>('getRegistries'),
});
