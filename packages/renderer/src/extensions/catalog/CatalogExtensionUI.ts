import type { CatalogExtension } from '@velkor-desktop/core-api/catalog-extension';
import type { FeaturedExtension } from '@velkor-desktop/core-api/featured-extension';
import type { CombinedExtensionInfoUI } from '../installed/CombinedExtensionInfoUI.ts';
import { latestVersion } from './latestVersion.ts';

/** A card of the catalog. */
export interface CatalogExtensionUI {
  id: string;
  displayName: string;
  isFeatured: boolean;
  /** The image of the latest version. */
  fetchLink?: string;
  fetchVersion?: string;
  fetchable: boolean;
  /** The address of a picture. */
  iconHref?: string;
  publisherDisplayName: string;
  isInstalled: boolean;
  installedExtension?: CombinedExtensionInfoUI;
  installedVersion?: string;
  shortDescription: string;
  categories: string[];
  keywords: string[];
}

/** The featured ones first, then by their names. */
export function extractCatalogExtensions(
  catalog: readonly CatalogExtension[],
  featured: readonly Pick<FeaturedExtension, 'id'>[],
  installed: readonly CombinedExtensionInfoUI[],
): CatalogExtensionUI[] {
  const featuredIds = new Set(featured.map(({ id }) => id));
  const installedById = new Map(installed.map(extension => [extension.id, extension]));
  return catalog
    .filter(({ unlisted }) => !unlisted)
    .map((extension): CatalogExtensionUI => {
      const { id, displayName, publisherDisplayName, shortDescription, categories, keywords } = extension;
      const latest = latestVersion(extension);
      const installedExtension = installedById.get(id);
      return {
        id,
        displayName,
        isFeatured: featuredIds.has(id),
        fetchLink: latest?.ociUri,
        fetchVersion: latest?.version,
        fetchable: Boolean(latest?.ociUri),
        iconHref: latest?.files.find(({ assetType }) => assetType === 'icon')?.data,
        publisherDisplayName,
        isInstalled: installedExtension !== undefined,
        installedExtension,
        installedVersion: installedExtension?.version,
        shortDescription,
        categories,
        keywords,
      };
    })
    .sort(
      (a, b) => Number(b.isFeatured) - Number(a.isFeatured) || a.displayName.localeCompare(b.displayName),
    );
}
