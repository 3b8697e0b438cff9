/*
 * Joins the product's list of featured extensions with what is installed and what the catalog
 * offers. init has the catalog filled, and getFeaturedExtensions then takes the list as it was
 * last read, so that it doesn't wait for the network. Until the catalog has been read, extensions
 * that aren't installed are shown as not fetchable.
 */
import type { FeaturedExtension } from '@velkor-desktop/core-api/featured-extension';
import { inject, injectable } from 'inversify';
import { ProductConfiguration } from '../../product/ProductConfiguration.ts';
import { ExtensionLoader } from '../ExtensionLoader.ts';
import { ExtensionsCatalog } from './ExtensionsCatalog.ts';
import type { InstalledExtensions } from './InstalledExtensions.ts';

/** Tells of the extensions that the product features whether they are installed, or can be. */
@injectable()
export class FeaturedExtensions {
  constructor(
    @inject(ExtensionLoader) private readonly extensionLoader: InstalledExtensions,
    @inject(ExtensionsCatalog) private readonly catalog: ExtensionsCatalog,
    @inject(ProductConfiguration) private readonly product: Pick<ProductConfiguration, 'extensions'>,
  ) {}

  /** Has the catalog read. Without featured extensions nothing is asked of the network. */
  async init(): Promise<void> {
    if (this.product.extensions.featured.length > 0) await this.catalog.getFetchableExtensions();
  }

  /** In another order each time, but those that are installed last. */
  async getFeaturedExtensions(): Promise<FeaturedExtension[]> {
    const installed = new Map((await this.extensionLoader.listExtensions()).map(info => [info.id, info]));
    const fetchable = new Map(
      this.catalog.getKnownFetchableExtensions().map(extension => [extension.extensionId, extension]),
    );
    const extensions = this.product.extensions.featured.map(
      ({ extensionId, displayName, shortDescription, categories, icon }): FeaturedExtension => {
        const info = installed.get(extensionId);
        // An installed extension gets no source, and so no link or version to fetch, though it
        // still counts as fetchable.
        const source = info ? undefined : fetchable.get(extensionId);
        return {
          id: extensionId,
          displayName,
          description: shortDescription,
          icon,
          categories,
          installed: info !== undefined,
          builtin: info?.removable === false,
          fetchable: info !== undefined || source !== undefined,
          ...(source && { fetchLink: source.link, fetchVersion: source.version }),
        };
      },
    );
    // Sorting is stable, so the random order survives within both groups. True counts as 1, which
    // puts the installed ones last.
    return shuffle(extensions).sort((a, b) => Number(a.installed) - Number(b.installed));
  }
}

/**
 * Each item draws its rank once, before sorting. Drawing in the comparator would give
 * contradictory answers for the same pair. The given list isn't changed.
 */
function shuffle<T>(list: readonly T[]): T[] {
  return list
    .map(item => ({ item, rank: Math.random() }))
    .sort((a, b) => a.rank - b.rank)
    .map(({ item }) => item);
}
