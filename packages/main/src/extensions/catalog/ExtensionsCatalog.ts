/*
 * Keeps the remote catalog in memory and answers from it. Reads first pass through
 * #fillCacheWhenOld, which fetches when there is no list or an old one, and then through
 * #listRunnable, which hides versions made for other applications' API versions. A failed fetch is
 * logged during reads and thrown by refreshCatalog. The list is replaced only once a new one has
 * been read completely, so an older list outlives failures.
 */
import { type ApiSender, ApiSenderType } from '@velkor-desktop/core-api/api-sender';
import type { CatalogExtension, CatalogExtensionVersion } from '@velkor-desktop/core-api/catalog-extension';
import { IConfigurationRegistry } from '@velkor-desktop/core-api/configuration';
import { isPlaceholder } from '@velkor-desktop/core-api/isPlaceholder';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { inject, injectable } from 'inversify';
import { coerce, satisfies } from 'semver';
import { Certificates } from '../../certificates/Certificates.ts';
import { causeOf } from '../../errors/causeOf.ts';
import { Host } from '../../host/Host.ts';
import { ProductConfiguration } from '../../product/ProductConfiguration.ts';
import { ExtensionApiVersion } from '../api/ExtensionApiVersion.ts';
import { extensionsNode } from '../extensionsNode.ts';
import { readCatalog } from './readCatalog.ts';

/**
 * In milliseconds. The signal also covers the reading of the body, not just the wait for the
 * headers.
 */
const FETCH_TIMEOUT = 10_000;
/**
 * Four hours in milliseconds: 4 × 3,600,000.
 */
const CACHE_TIMEOUT = 14_400_000;

/** What to install an extension from. */
export interface FetchableExtension {
  extensionId: string;
  /** The image that holds the extension. */
  link: string;
  version: string;
}

/** Knows the extensions that the remote catalog offers. */
@injectable()
export class ExtensionsCatalog {
  /** Every version, also those that this application can't run. */
  #extensions: CatalogExtension[] | undefined;
  /**
   * In milliseconds, and set after failed attempts too.
   */
  #cacheFilledAt = 0;
  /**
   * The fetch under way, shared by the reads that come in meanwhile; undefined when there is none.
   */
  #filling: Promise<void> | undefined;

  constructor(
    @inject(IConfigurationRegistry) private readonly configurationRegistry: IConfigurationRegistry,
    @inject(ApiSenderType) private readonly apiSender: ApiSender,
    @inject(ExtensionApiVersion) private readonly apiVersion: ExtensionApiVersion,
    @inject(ProductConfiguration) private readonly product: Pick<ProductConfiguration, 'catalog'>,
    @inject(Host) private readonly host: Pick<Host, 'now'>,
    @inject(Certificates) private readonly certificates: Pick<Certificates, 'init'>,
  ) {}

  init(): void {
    this.configurationRegistry.registerConfigurations([
      extensionsNode({
        'extensions.registryUrl': {
          description: 'URL to the extensions catalog',
          type: 'string',
          default: this.product.catalog.default,
          hidden: true,
        },
        'extensions.localExtensions.enabled': {
          description: 'Show the local extensions tab.',
          type: 'boolean',
          default: true,
          hidden: true,
        },
        'extensions.catalog.enabled': {
          description: 'Show the extension catalog in the UI. When disabled, hides the catalog suggestions.',
          type: 'boolean',
          default: true,
          hidden: true,
        },
      }),
    ]);
  }

  /** Fetches the catalog anew, and fails when that isn't possible. */
  async refreshCatalog(): Promise<void> {
    // Read once, so that the fetch and the log line name the same address even if the setting
    // changes in between.
    const address = this.#address;
    // They may take longer than the catalog is given.
    await this.certificates.init();
    const start = performance.now();
    try {
      const response = await fetch(address, { signal: AbortSignal.timeout(FETCH_TIMEOUT) });
      // fetch also resolves for error statuses, so a 503 has to be made a failure here, before its
      // body is read as a catalog.
      if (!response.ok) throw new Error(`HTTP ${response.status}: ${response.statusText}`);
      this.#extensions = readCatalog(await response.json());
    } catch (cause: unknown) {
      // Node's fetch reports a network failure as little more than "fetch failed" and keeps the
      // reason in the cause.
      const reason = messageOf(causeOf(cause));
      throw new Error(`Unable to fetch the available extensions: ${reason}`, { cause });
    }
    console.log(`Fetched ${address} in ${Math.round(performance.now() - start)}ms`);
    // Reached only when the new list is in place, so that listeners who read now get it.
    this.apiSender.send('refresh-catalog');
  }

  /** The extensions with the versions that this application can run. */
  async getExtensions(): Promise<CatalogExtension[]> {
    await this.#fillCacheWhenOld();
    return this.#listRunnable();
  }

  async getFetchableExtensions(): Promise<FetchableExtension[]> {
    await this.#fillCacheWhenOld();
    return this.getKnownFetchableExtensions();
  }

  /** As the catalog was read last: asks nobody, so that what is shown at once needn't wait for the network. */
  getKnownFetchableExtensions(): FetchableExtension[] {
    return this.#listRunnable().flatMap(({ id, versions }) => {
      // The first version that isn't a preview counts as the latest: the catalog's order decides,
      // nothing is sorted. With 4.0.0 as a preview and 3.0.0 not runnable, 2.0.0 is offered. An
      // extension with previews alone is left out.
      const latest = versions.find(({ preview }) => !preview);
      return latest ? [{ extensionId: id, link: latest.ociUri, version: latest.version }] : [];
    });
  }

  async fetchReadme(extensionId: string): Promise<string> {
    const extension = (await this.getExtensions()).find(({ id }) => id === extensionId);
    if (!extension) throw new Error(`No extension with id ${extensionId} found`);
    const latest = extension.versions.find(({ preview }) => !preview);
    // The type's case doesn't matter: 'ReadMe' is found too. An extension that has only previews
    // ends in the same error as one without the file.
    const readme = latest?.files.find(({ assetType }) => assetType.toLowerCase() === 'readme');
    if (!readme) throw new Error(`Extension ${extensionId} has no README`);
    const response = await fetch(readme.data, { signal: AbortSignal.timeout(FETCH_TIMEOUT) });
    if (!response.ok) throw new Error(`Failed to fetch README from ${readme.data}`);
    return response.text();
  }

  /**
   * Read anew at each use, so a changed setting takes effect with the next fetch.
   */
  get #address(): string {
    return this.configurationRegistry
      .getConfiguration('extensions')
      .get('registryUrl', this.product.catalog.default);
  }

  #listRunnable(): CatalogExtension[] {
    // Coercing drops the prerelease part: '1.4.0-next' becomes 1.4.0. Without that it would fail
    // '^1.4.0', since semver ranks a prerelease below its release. A version that can't be coerced
    // gives null, and then nothing is filtered.
    const apiVersion = coerce(this.apiVersion.getApiVersion());
    const isCompatible = ({ velkorDesktopVersion }: CatalogExtensionVersion): boolean =>
      !velkorDesktopVersion || !apiVersion || satisfies(apiVersion, velkorDesktopVersion);
    // Makes copies, so the stored list keeps the versions that don't fit. An extension stays in
    // the result even when no version is left.
    return (this.#extensions ?? []).map(extension => ({
      ...extension,
      versions: extension.versions.filter(isCompatible),
    }));
  }

  async #fillCacheWhenOld(): Promise<void> {
    if (isPlaceholder(this.#address)) return;
    const age = this.host.now().getTime() - this.#cacheFilledAt;
    // A negative age is that of a clock that has been set back.
    if (age >= 0 && age < CACHE_TIMEOUT && this.#extensions) return;
    // Reads at the same time wait for one request. #fillCache catches the failure of the fetch, so
    // they go on with what there is.
    this.#filling ??= this.#fillCache();
    await this.#filling;
  }

  /** What there was before stays when the catalog can't be had. */
  async #fillCache(): Promise<void> {
    try {
      await this.refreshCatalog();
    } catch (error: unknown) {
      console.error(String(error));
    } finally {
      // After a failure an older list is thus kept for another four hours. Without any list the
      // time doesn't matter: the missing #extensions makes the next read ask again.
      this.#cacheFilledAt = this.host.now().getTime();
      // Runs after an await, hence after the promise was stored in #filling; cleared earlier, it
      // would be overwritten and no later fetch would start.
      this.#filling = undefined;
    }
  }
}
