/*
 * Binds three groups of requests to the objects that answer them: the catalog, the featured
 * extensions and the recommendations. The functions here hold no state and pass arguments and
 * results straight through, so an error of the called object reaches the caller unchanged.
 */
import { extensionCatalog } from '@velkor-desktop/core-api/bridge/extensionCatalog';
import { featuredExtensions } from '@velkor-desktop/core-api/bridge/featuredExtensions';
import { recommendations } from '@velkor-desktop/core-api/bridge/recommendations';
import type { PageRequests } from '../../ipc/PageRequests.ts';
import type { ExtensionsCatalog } from './ExtensionsCatalog.ts';
import type { FeaturedExtensions } from './FeaturedExtensions.ts';
import type { RecommendationsRegistry } from './RecommendationsRegistry.ts';

export function handleCatalogRequests(
  requests: PageRequests,
  catalog: ExtensionsCatalog,
  featured: FeaturedExtensions,
  recommended: RecommendationsRegistry,
): void {
  requests.answer(extensionCatalog, {
    getCatalogExtensions: () => catalog.getExtensions(),
    refreshCatalogExtensions: () => catalog.refreshCatalog(),
    fetchCatalogReadme: (extensionId: string) => catalog.fetchReadme(extensionId),
  });
  // The object itself is the handler, so its methods must bear the names that the bridge expects.
  // The other two are wrapped because names differ, such as `getExtensions` for
  // `getCatalogExtensions`.
  requests.answer(featuredExtensions, featured);
  requests.answer(recommendations, {
    getExtensionBanners: () => recommended.getExtensionBanners(),
    getRecommendedRegistries: () => recommended.getRegistries(),
  });
}
