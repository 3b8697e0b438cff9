import type { CatalogExtension, CatalogExtensionVersion } from '@velkor-desktop/core-api/catalog-extension';

/** The one that is installed and shown: nobody gets a preview without asking for it. */
export function latestVersion({
  versions,
}: Pick<CatalogExtension, 'versions'>): CatalogExtensionVersion | undefined {
  return versions.find(({ preview }) => !preview);
}
