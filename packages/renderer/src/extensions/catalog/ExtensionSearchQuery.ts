import { CATALOG_FILTERS, resolveCatalogBooleanFilter } from './CatalogExtensionUtils.ts';
import { ParsedSearchQuery, readSearchWords, type SearchWord } from './ParsedSearchQuery.ts';

const KEYWORDS = new Map([
  ['installed', 'is'],
  ['not-installed', 'not'],
]);

/** A search text that can say, among other things, whether an extension is to be installed. */
export class ExtensionSearchQuery {
  static readonly OPTIONS = [
    { value: 'all', label: 'All statuses' },
    { value: 'installed', label: 'Installed' },
    { value: 'not-installed', label: 'Not installed' },
  ];

  constructor(readonly searchTerm: string) {}

  /** One of the options. */
  get value(): string {
    const query = new ParsedSearchQuery(this.searchTerm, CATALOG_FILTERS);
    const isInstalled = resolveCatalogBooleanFilter(query, 'installed');
    if (isInstalled === undefined) return 'all';
    return isInstalled ? 'installed' : 'not-installed';
  }

  /** The text that says so in place of what it said of it before. The rest stays as it was typed. */
  withStatus(status: string): string {
    const text = this.searchTerm;
    if (status === this.value) return text;
    const keyword = KEYWORDS.get(status);
    const condition = keyword ? `${keyword}:installed` : '';
    const [first, ...others] = readSearchWords(text).filter(isInstallStatus);
    if (first && condition && others.length === 0) {
      return text.slice(0, first.start) + condition + text.slice(first.end);
    }
    let rest = text;
    for (const { start, end } of [first, ...others].filter(word => word !== undefined).reverse()) {
      // A space goes with each.
      const isFollowed = /\s/.test(rest.charAt(end));
      rest =
        rest.slice(0, isFollowed ? start : Math.max(0, start - 1)) + rest.slice(isFollowed ? end + 1 : end);
    }
    return condition && rest && !rest.endsWith(' ') ? `${rest} ${condition}` : rest + condition;
  }
}

function isInstallStatus({ isNegated, keyword, value }: SearchWord): boolean {
  return !isNegated && /^(?:is|not)$/i.test(keyword ?? '') && value.toLowerCase() === 'installed';
}
