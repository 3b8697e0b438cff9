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
    const words = readSearchWords(text).filter(isInstallStatus);
    const [only] = words;
    if (only && words.length === 1 && condition) return replaceToken(text, only, condition);
    const rest = words.reduceRight((shorter, word) => replaceToken(shorter, word, ''), text);
    return condition && rest && !rest.endsWith(' ') ? `${rest} ${condition}` : rest + condition;
  }
}

/** Without a replacement, the space beside the word goes with it. */
function replaceToken(text: string, { start, end }: SearchWord, replacement: string): string {
  if (replacement) return text.slice(0, start) + replacement + text.slice(end);
  const isFollowed = /\s/.test(text.charAt(end));
  return text.slice(0, isFollowed ? start : Math.max(0, start - 1)) + text.slice(isFollowed ? end + 1 : end);
}

function isInstallStatus({ isNegated, keyword, value }: SearchWord): boolean {
  return !isNegated && /^(?:is|not)$/i.test(keyword ?? '') && value.toLowerCase() === 'installed';
}
