/*
 * Narrows the catalog to the extensions that meet a whole search at once: free words, `category:`
 * and `keyword:` filters, and `is:` or `not:` with `installed` or `featured`.
 */
import type { CatalogExtensionUI } from './CatalogExtensionUI.ts';
import { ParsedSearchQuery } from './ParsedSearchQuery.ts';

/** What can stand before a colon in the catalog's search. */
export const CATALOG_FILTERS = ['category', 'keyword', 'is', 'not'] as const;

export function filterCatalogExtensions(
  extensions: readonly CatalogExtensionUI[],
  searchTerm: string,
): CatalogExtensionUI[] {
  const query = new ParsedSearchQuery(searchTerm, CATALOG_FILTERS);
  const terms = query.terms.map(term => term.toLowerCase());
  const isInstalled = resolveCatalogBooleanFilter(query, 'installed');
  const isFeatured = resolveCatalogBooleanFilter(query, 'featured');
  return extensions.filter(extension => {
    const text = `${extension.displayName} ${extension.shortDescription}`.toLowerCase();
    // A flag that is undefined falls back to the extension's own value and so compares equal; with
    // `not:installed` it is false, and an installed extension drops out.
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
 * Lowercases just the extension's values, so `searched` has to be in lower case to match.
 */
function has(values: readonly string[], searched: string): boolean {
  return values.some(value => value.toLowerCase() === searched);
}

/** Whether the search wants what the word says, or the opposite; nothing when it doesn't matter. */
export function resolveCatalogBooleanFilter(query: ParsedSearchQuery, word: string): boolean | undefined {
  // `is` is looked at first and wins when the word stands under both.
  if (query.getFilter('is').includes(word)) return true;
  return query.getFilter('not').includes(word) ? false : undefined;
}
