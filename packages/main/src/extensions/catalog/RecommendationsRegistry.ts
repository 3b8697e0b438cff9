/*
 * Chooses which extensions to recommend, as banners and for image registries, from the product's
 * lists. Banners build on FeaturedExtensions and don't wait for the catalog; registries ask the
 * catalog itself and may cause a fetch. Two settings, registered in init, can switch this off: one
 * for everything and one for banners alone. Both are read at each call, so a change works at once.
 */
import { IConfigurationRegistry } from '@velkor-desktop/core-api/configuration';
import type { ExtensionBanner, RecommendedRegistry } from '@velkor-desktop/core-api/extension-recommendation';
import { RecommendationsSettings } from '@velkor-desktop/core-api/recommendations';
import { inject, injectable } from 'inversify';
import { Host } from '../../host/Host.ts';
import { ProductConfiguration } from '../../product/ProductConfiguration.ts';
import { rotateList } from '../../welcome/rotateList.ts';
import { ExtensionLoader } from '../ExtensionLoader.ts';
import { extensionsNode } from '../extensionsNode.ts';
import { ExtensionsCatalog } from './ExtensionsCatalog.ts';
import { FeaturedExtensions } from './FeaturedExtensions.ts';
import type { InstalledExtensions } from './InstalledExtensions.ts';

const { SectionName, IgnoreRecommendations, IgnoreBannerRecommendations } = RecommendationsSettings;

/** Recommends extensions that aren't installed: on the dashboard, and for the images of some registries. */
@injectable()
export class RecommendationsRegistry {
  constructor(
    @inject(IConfigurationRegistry) private readonly configurationRegistry: IConfigurationRegistry,
    @inject(FeaturedExtensions) private readonly featuredExtensions: FeaturedExtensions,
    @inject(ExtensionLoader) private readonly extensionLoader: InstalledExtensions,
    @inject(ExtensionsCatalog) private readonly catalog: ExtensionsCatalog,
    @inject(ProductConfiguration) private readonly product: Pick<ProductConfiguration, 'extensions'>,
    @inject(Host) private readonly host: Pick<Host, 'now'>,
  ) {}

  init(): void {
    this.configurationRegistry.registerConfigurations([
      extensionsNode({
        [`${SectionName}.${IgnoreRecommendations}`]: {
          description: 'When enabled, the notifications for extension recommendations will not be shown.',
          type: 'boolean',
          default: false,
        },
        [`${SectionName}.${IgnoreBannerRecommendations}`]: {
          description:
            'When enabled, the notifications for extension recommendations banners will not be shown.',
          type: 'boolean',
          default: false,
        },
      }),
    ]);
  }

  isRecommendationEnabled(): boolean {
    return !this.#isSet(IgnoreRecommendations);
  }

  /**
   * The general setting also covers banners, while the banner setting leaves the registries alone.
   */
  isBannerRecommendationEnabled(): boolean {
    return this.isRecommendationEnabled() && !this.#isSet(IgnoreBannerRecommendations);
  }

  /**
   * Compares with true, so a missing value counts as not set and recommendations stay on.
   */
  #isSet(setting: string): boolean {
    return this.configurationRegistry.getConfiguration(SectionName).get(setting) === true;
  }

  /** Of more banners than the limit, others every hour. A limit below 0 is none. */
  async getExtensionBanners(limit = 1): Promise<ExtensionBanner[]> {
    if (!this.isBannerRecommendationEnabled()) return [];
    const extensions = await this.featuredExtensions.getFeaturedExtensions();
    const now = this.host.now();
    // Keeps the order of the product's list, on which the hourly rotation depends. A banner is
    // dropped when its extension isn't featured, is installed, or has a publish date still to
    // come.
    const banners = this.product.extensions.recommended.banners.flatMap(banner => {
      const featured = extensions.find(({ id }) => id === banner.extensionId);
      if (!featured || featured.installed) return [];
      // Also false for a text that is no date.
      const isPublished = banner.publishDate === undefined || new Date(banner.publishDate) <= now;
      return isPublished ? [{ ...banner, featured }] : [];
    });
    // With three banners, -1 and 3 return all of them. A limit of 0 passes on to the slice and
    // gives none.
    if (limit < 0 || banners.length <= limit) return banners;
    // The hour of local time sets where the list starts. With three banners, 14 leads to the
    // third, as 14 mod 3 is 2, and 15 to the first. Within the same hour the choice stays, as long
    // as the banners do.
    return rotateList(banners, now.getHours()).slice(0, limit);
  }

  /** Those whose extension the catalog has. */
  async getRegistries(): Promise<RecommendedRegistry[]> {
    const { registries } = this.product.extensions.recommended;
    // Without any, nothing is asked of the network.
    if (!this.isRecommendationEnabled() || registries.length === 0) return [];
    // Waits for the catalog when the cache is old, unlike the banners. A failed fetch doesn't
    // reject here; it leaves the older list or an empty one.
    const fetchable = await this.catalog.getFetchableExtensions();
    const installed = await this.extensionLoader.listExtensions();
    return registries.flatMap(registry => {
      const id = registry.extensionId;
      const source = fetchable.find(({ extensionId }) => extensionId === id);
      // Holds for installed extensions too: without a source in the catalog their registry isn't
      // recommended.
      if (!source) return [];
      // flatMap takes a single object as it takes a list of one. The id serves as display name,
      // since a fetchable extension carries no other name.
      return {
        ...registry,
        isInstalled: installed.some(extension => extension.id === id),
        extensionDetails: {
          id,
          displayName: id,
          fetchable: true,
          fetchLink: source.link,
          fetchVersion: source.version,
        },
      };
    });
  }
}
