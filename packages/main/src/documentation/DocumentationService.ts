/*
 * Keeps one promise of the documentation list and gives it to whoever asks. Reading fetches the
 * configured links together, checks that each answer is an array, and merges the pages by name. If
 * that fails or yields no page, the configured main pages take the place of the list. A refresh
 * replaces the promise and tells the page afterwards.
 */
import { type ApiSender, ApiSenderType } from '@velkor-desktop/core-api/api-sender';
import type { DocumentationInfo } from '@velkor-desktop/core-api/documentation-info';
import { isPlaceholder } from '@velkor-desktop/core-api/isPlaceholder';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { inject, injectable, preDestroy } from 'inversify';
import { hashString } from '../crypto/hashString.ts';
import { causeOf } from '../errors/causeOf.ts';
import { ProductConfiguration } from '../product/ProductConfiguration.ts';

const FETCH_TIMEOUT = 10_000;

type Feed = [category: string, pages: unknown[]];

/** Lists the product's documentation pages, as its website has them; without the website, the main ones. */
@injectable()
export class DocumentationService {
  /**
   * The promise is kept, not its result, so calls during the first reading share it.
   */
  #items: Promise<readonly DocumentationInfo[]> | undefined;

  constructor(
    @inject(ApiSenderType) private readonly apiSender: ApiSender,
    @inject(ProductConfiguration) private readonly product: Pick<ProductConfiguration, 'documentation'>,
  ) {}

  /** Reads the website at the first call. Never fails. */
  getDocumentationItems(): Promise<readonly DocumentationInfo[]> {
    this.#items ??= this.fetchDocumentation();
    return this.#items;
  }

  /**
   * Whoever asks during a refresh waits for the new list. The message goes out after the reading,
   * so a page that asks upon it gets the finished list. A failed refresh replaces an earlier list
   * with the main pages.
   */
  async refreshDocumentation(): Promise<void> {
    this.#items = this.fetchDocumentation();
    await this.#items;
    this.apiSender.send('documentation-updated');
  }

  async fetchDocumentation(): Promise<readonly DocumentationInfo[]> {
    const { links, fallback } = this.product.documentation;
    // One placeholder among the links is enough to skip the network.
    if (links.some(({ link }) => isPlaceholder(link))) return fallback;
    try {
      // One failing link rejects the whole, so a partial list is not shown. The feeds keep the
      // order of the links, on which the choice between pages of the same name depends.
      const feeds = await Promise.all(
        links.map(async ({ link, category }): Promise<Feed> => [category, await this.fetchJsonContent(link)]),
      );
      return this.parseDocumentationFromJson(feeds);
    } catch (error: unknown) {
      console.error(`Failed to fetch documentation at startup: ${messageOf(error)}`);
      return fallback;
    }
  }

  async fetchJsonContent(address: string): Promise<unknown[]> {
    try {
      // The signal also covers reading the body below.
      const response = await fetch(address, { signal: AbortSignal.timeout(FETCH_TIMEOUT) });
      if (!response.ok) throw new Error(`HTTP ${response.status}: ${response.statusText}`);
      const content: unknown = await response.json();
      if (!Array.isArray(content)) throw new Error(`Invalid JSON format for ${address}`);
      return content;
    } catch (cause: unknown) {
      if (cause instanceof Error && ['AbortError', 'TimeoutError'].includes(cause.name)) {
        throw new Error(`Request timeout while fetching ${address}`, { cause });
      }
      // Node's fetch reports network failures as a general error with the actual reason in its
      // cause.
      const reason = cause instanceof Error ? messageOf(causeOf(cause)) : 'Unknown error';
      throw new Error(`Failed to fetch ${address}: ${reason}`, { cause });
    }
  }

  parseDocumentationFromJson(feeds: Feed[]): readonly DocumentationInfo[] {
    const { fallback } = this.product.documentation;
    // Also true when there are no feeds at all.
    if (feeds.every(([, pages]) => pages.length === 0)) {
      console.warn('Missing JSON content for parsing documentation');
      return fallback;
    }
    // Of pages with the same name the first feed's counts.
    const items = new Map<string, DocumentationInfo>();
    for (const [category, pages] of feeds) {
      for (const { name, url } of pages.filter(isPage)) {
        if (items.has(name)) continue;
        // The id depends on the name alone, so it stays the same when a page moves to another
        // address or category.
        const id = hashString(name, 'sha256');
        items.set(name, { id, name, description: `${category}: ${name}`, url, category });
      }
    }
    if (items.size > 0) return [...items.values()];
    console.error('DocumentationService: No items parsed, using fallback documentation');
    return fallback;
  }

  @preDestroy()
  dispose(): void {
    this.#items = undefined;
  }
}

/**
 * The order matters: `in` throws on null and on primitive values.
 */
function isPage(value: unknown): value is { name: string; url: string } {
  if (typeof value !== 'object' || value === null || !('name' in value) || !('url' in value)) return false;
  return [value.name, value.url].every(text => typeof text === 'string' && text !== '');
}
