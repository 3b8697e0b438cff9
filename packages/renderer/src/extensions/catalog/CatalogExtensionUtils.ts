/*
 * Turns the records of the catalog, the featured and the installed extensions into what the pages
 * show, joined by extension id. One function builds the sorted cards, another the details of a
 * single extension, and both take what can be fetched from the first version that isn't a preview.
 * The two filters narrow such lists by a search text; the catalog's also understands conditions,
 * which ParsedSearchQuery reads.
 */
import type { CatalogExtension, CatalogExtensionVersion } from '@velkor-desktop/core-api/catalog-extension';
import type { FeaturedExtension } from '@velkor-desktop/core-api/featured-extension';
import type { ExtensionDetailsUI } from '../details/ExtensionDetailsUI.ts';
import type { CombinedExtensionInfoUI } from '../installed/CombinedExtensionInfoUI.ts';
import type { CatalogExtensionUI } from './CatalogExtensionUI.ts';
import { ParsedSearchQuery } from './ParsedSearchQuery.ts';

/** What can stand before a colon in the catalog's search. */
export const CATALOG_FILTERS = ['category', 'keyword', 'is', 'not'] as const;

/** The featured ones first, then by their names. */
export function extractCatalogExtensions(
  catalog: readonly CatalogExtension[],
  featured: readonly Pick<FeaturedExtension, 'id'>[],
  installed: readonly CombinedExtensionInfoUI[],
): CatalogExtensionUI[] {
  const featuredIds = new Set(featured.map(({ id }) => id));
  const installedById = new Map(installed.map(extension => [extension.id, extension]));
  // The filter makes a new array, so sorting doesn't reorder the caller's catalog. A featured card
  // against another gives 0 - 1 = -1 and comes first; among equals the 0 lets the names decide.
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

/** Nothing when the extension is neither installed nor in the catalog. */
export function extractExtensionDetail(
  catalog: readonly CatalogExtension[],
  installed: readonly CombinedExtensionInfoUI[],
  id: string,
): ExtensionDetailsUI | undefined {
  const installedExtension = installed.find(extension => extension.id === id);
  // Unlisted extensions are found here too, unlike among the cards.
  const offered = catalog.find(extension => extension.id === id);
  const latest = offered && latestVersion(offered);
  // The installed version wins over the catalog's. An empty one counts as none, hence || and not
  // ??.
  const version = installedExtension?.version || latest?.version;
  // The asset type is lowered before comparing, so the argument must be in lower case.
  const fileOf = (type: string): string | undefined =>
    latest?.files.find(({ assetType }) => assetType.toLowerCase() === type)?.data;
  // Stands for both cases below. Without a version in the catalog, the date is "N/A" and the link
  // is empty.
  const common = {
    id,
    releaseDate: latest ? latest.lastUpdated.toISOString().slice(0, 10) : 'N/A',
    publisherDisplayName: offered?.publisherDisplayName ?? 'N/A',
    categories: offered?.categories ?? [],
    version: version ? `v${version}` : '',
    fetchLink: latest?.ociUri ?? '',
    fetchVersion: latest?.version ?? '',
    fetchable: Boolean(latest?.ociUri),
  };
  if (installedExtension) {
    // The readme is taken out because the details want it wrapped in an object, not as plain text.
    const { readme, removable, devMode, ...info } = installedExtension;
    // The order matters: common comes after info so that "v0.9.0" replaces the bare "0.9.0", and
    // the publisher comes last to override the one in common. An extension that can't be removed
    // and isn't in development is shown as pre-installed.
    return {
      ...info,
      ...common,
      removable,
      devMode,
      readme: { content: readme },
      installedExtension,
      publisherDisplayName: removable || devMode ? common.publisherDisplayName : 'Pre-installed',
    };
  }
  if (!offered) return undefined;
  return {
    ...common,
    displayName: offered.displayName,
    description: offered.shortDescription,
    type: 'kx',
    removable: true,
    devMode: false,
    bundled: false,
    state: 'downloadable',
    iconRef: fileOf('icon'),
    name: offered.extensionName,
    readme: { uri: fileOf('readme') },
  };
}

/**
 * The whole search text, spaces included, must occur in the name and description joined by a
 * space. An empty one matches everything.
 */
export function filterInstalledExtensions(
  extensions: readonly CombinedExtensionInfoUI[],
  searchTerm: string,
): CombinedExtensionInfoUI[] {
  const term = searchTerm.toLowerCase();
  return extensions.filter(({ displayName, description }) =>
    `${displayName} ${description}`.toLowerCase().includes(term),
  );
}

/**
 * All terms and conditions must hold at once. An empty search has none and keeps every card, in
 * the given order.
 */
export function filterCatalogExtensions(
  extensions: readonly CatalogExtensionUI[],
  searchTerm: string,
): CatalogExtensionUI[] {
  // Conditions with an unknown keyword end up among the terms, so "publisher:acme" is looked for
  // as plain text.
  const query = new ParsedSearchQuery(searchTerm, CATALOG_FILTERS);
  const terms = query.terms.map(term => term.toLowerCase());
  // When undefined, the comparison below falls back to the card's own value and so always holds.
  const isInstalled = resolveCatalogBooleanFilter(query, 'installed');
  const isFeatured = resolveCatalogBooleanFilter(query, 'featured');
  return extensions.filter(extension => {
    const text = `${extension.displayName} ${extension.shortDescription}`.toLowerCase();
    return (
      terms.every(term => text.includes(term)) &&
      query.getFilter('category').every(value => has(extension.categories, value)) &&
      query.getFilter('keyword').every(value => has(extension.keywords, value)) &&
      (isInstalled ?? extension.isInstalled) === extension.isInstalled &&
      (isFeatured ?? extension.isFeatured) === extension.isFeatured
    );
  });
}

/**
 * Compares whole values, not parts. The searched one must already be in lower case, as getFilter
 * returns it.
 */
function has(values: readonly string[], searched: string): boolean {
  return values.some(value => value.toLowerCase() === searched);
}

/** Whether the search wants what the word says, or the opposite; nothing when it doesn't matter. */
export function resolveCatalogBooleanFilter(query: ParsedSearchQuery, word: string): boolean | undefined {
  // With both is:installed and not:installed in the text, "is" wins.
  if (query.getFilter('is').includes(word)) return true;
  return query.getFilter('not').includes(word) ? false : undefined;
}

/** The one that is installed and shown: nobody gets a preview without asking for it. */
function latestVersion({
  versions,
}: Pick<CatalogExtension, 'versions'>): CatalogExtensionVersion | undefined {
  // The catalog's order decides: the first without the preview mark is taken, and neither dates
  // nor version numbers are compared. Undefined if there are only previews or no versions.
  return versions.find(({ preview }) => !preview);
}
