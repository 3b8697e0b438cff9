import type { RegistryAuthConfig, RegistryProvider } from '@velkor-desktop/api';
import { type ApiSender, ApiSenderType } from '@velkor-desktop/core-api/api-sender';
import { Disposable } from '@velkor-desktop/core-api/events/Disposable';
import { EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';
import {
  DEFAULT_REGISTRY,
  type Registry,
  type RegistryCreateOptions,
  type RegistrySuggestedProvider,
} from '@velkor-desktop/core-api/image-registry';
import { inject, injectable } from 'inversify';
import { hashString } from '../crypto/hashString.ts';
import { Host } from '../host/Host.ts';
import { UsageTracker } from '../host/UsageTracker.ts';
import { ProxyService } from '../proxy/ProxyService.ts';
import type { CurrentProxy } from '../proxy/proxyUrlFor.ts';
import { DEFAULT_REGISTRY_API_HOST, isDockerHub } from './dockerHub.ts';
import { ImageDownloads } from './ImageDownloads.ts';
import { extractRegistryServerFromImage } from './ImageReferenceParts.ts';
import { RegistryClient } from './RegistryClient.ts';
import type { Logins, RegistryCredentials } from './RegistryCredentials.ts';
import { RemoteImages } from './RemoteImages.ts';

/**
 * The image registries for which the user has credentials, and the way to them. Nothing is saved here: whoever owns an entry
 * keeps it, and registers it again at the next start.
 */
@injectable()
export class ImageRegistry implements RegistryCredentials {
  /** In the order of registration. */
  #registries: readonly Registry[] = [];
  #suggestedRegistries: readonly RegistrySuggestedProvider[] = [];
  readonly #providers = new Map<string, RegistryProvider>();

  readonly #onDidRegisterRegistry = new EventEmitter<Readonly<Registry>>();
  readonly onDidRegisterRegistry = this.#onDidRegisterRegistry.event;
  readonly #onDidUpdateRegistry = new EventEmitter<Readonly<Registry>>();
  readonly onDidUpdateRegistry = this.#onDidUpdateRegistry.event;
  readonly #onDidUnregisterRegistry = new EventEmitter<Readonly<Registry>>();
  readonly onDidUnregisterRegistry = this.#onDidUnregisterRegistry.event;

  readonly client: RegistryClient;
  readonly images: RemoteImages;
  readonly downloads: ImageDownloads;

  constructor(
    @inject(ApiSenderType) private readonly apiSender: ApiSender,
    @inject(UsageTracker) private readonly telemetry: UsageTracker,
    @inject(ProxyService) proxy: CurrentProxy,
    @inject(Host) host: Pick<Host, 'platform' | 'architecture'>,
  ) {
    this.client = new RegistryClient(this, proxy);
    this.images = new RemoteImages(this.client, host);
    this.downloads = new ImageDownloads(this.client, this.images);
  }

  getRegistries(): Registry[] {
    return [...this.#registries];
  }

  /** What is returned removes only this entry, not one that took its place. */
  registerRegistry(registry: Registry): Disposable {
    const isKnown = this.#registries.some(
      other => isSameEntry(other, registry) && other.username === registry.username,
    );
    if (isKnown) {
      console.log('Registry already registered, skipping registration');
      return Disposable.noop;
    }
    const entry = { ...registry };
    this.#registries = [...this.#registries, entry];
    this.#track('registerRegistry', registry);
    this.apiSender.send('registry-register', withoutSecret(registry));
    this.#onDidRegisterRegistry.fire(Object.freeze({ ...registry }));
    return Disposable.create(() => this.#remove(entry, other => other === entry));
  }

  /** Removes every entry of the same owner for the location, whoever the user is. */
  unregisterRegistry(registry: Registry): void {
    this.#remove(registry, other => isSameEntry(other, registry));
  }

  /** Checks the credentials and adds the registry, as its provider makes it, unless the signal is aborted meanwhile. */
  async createRegistry(
    providerName: string,
    options: RegistryCreateOptions,
    signal?: AbortSignal,
  ): Promise<Disposable> {
    const { serverUrl, username, secret, insecure } = options;
    let failure: { error?: unknown } = {};
    try {
      const provider = this.#providers.get(providerName);
      if (!provider) throw new Error(`Provider ${providerName} not found`);
      if (this.#registries.some(other => isSameEntry(other, { serverUrl, source: providerName }))) {
        throw new Error(`Registry ${serverUrl} already exists`);
      }
      await this.client.checkCredentials(serverUrl, username, secret, insecure);
      signal?.throwIfAborted();
      return this.registerRegistry(provider.create(options));
    } catch (error: unknown) {
      failure = { error };
      throw error;
    } finally {
      const serverUrlHash = this.getRegistryHash(options);
      this.telemetry.track('createRegistry', { serverUrlHash, total: this.#registries.length, ...failure });
    }
  }

  /** Takes the new credentials, once the registry has taken them, unless the signal is aborted meanwhile. */
  async updateRegistry(registry: Registry, signal?: AbortSignal): Promise<void> {
    const entry = this.#registries.find(other => isSameEntry(other, registry));
    if (!entry) throw new Error(`Registry ${registry.serverUrl} was not found`);
    const { username, secret, insecure } = registry;
    if (username !== entry.username || secret !== entry.secret) {
      await this.client.checkCredentials(entry.serverUrl, username, secret, insecure);
      signal?.throwIfAborted();
    }
    Object.assign(entry, { username, secret, insecure: insecure ?? entry.insecure });
    this.#track('updateRegistry', registry);
    this.apiSender.send('registry-update', withoutSecret(registry));
    this.#onDidUpdateRegistry.fire(Object.freeze({ ...registry }));
  }

  getSuggestedRegistries(): RegistrySuggestedProvider[] {
    return [...this.#suggestedRegistries];
  }

  suggestRegistry(suggested: RegistrySuggestedProvider): Disposable {
    if (this.#suggestedRegistries.some(other => isSameSuggestion(other, suggested))) {
      console.log(`Registry already registered: ${suggested.url}`);
      return Disposable.noop;
    }
    this.#suggestedRegistries = [...this.#suggestedRegistries, suggested];
    this.apiSender.send('registry-update', suggested);
    return Disposable.create(() => this.#withdraw(suggested, other => other === suggested));
  }

  unsuggestRegistry(suggested: RegistrySuggestedProvider): void {
    this.#withdraw(suggested, other => isSameSuggestion(other, suggested));
  }

  getProviderNames(): string[] {
    return [...this.#providers.keys()];
  }

  /** A later provider takes the place of an earlier one of the same name. */
  registerRegistryProvider(provider: RegistryProvider): Disposable {
    this.#providers.set(provider.name, provider);
    return Disposable.create(() => {
      if (this.#providers.get(provider.name) === provider) this.#providers.delete(provider.name);
    });
  }

  getAuthconfigForImage(imageName: string): RegistryAuthConfig | undefined {
    return this.getAuthconfigForServer(extractRegistryServerFromImage(imageName));
  }

  getAuthconfigForServer(server: string): RegistryAuthConfig | undefined {
    const registry = this.#findEntry(server);
    if (!registry) return undefined;
    const { username, secret: password, serverUrl } = registry;
    const name = getServerName(serverUrl);
    const serveraddress = name === DEFAULT_REGISTRY ? `https://${DEFAULT_REGISTRY_API_HOST}/v2/` : name;
    return { username, password, serveraddress };
  }

  isInsecure(server: string): boolean {
    return this.#findEntry(server)?.insecure ?? false;
  }

  /** The credentials that an engine gets for a build, by server; without those that their registries no longer take. */
  async getRegistryConfig(validate = true): Promise<Logins> {
    const config: Logins = {};
    const add = async ({ serverUrl, username, secret, insecure }: Registry): Promise<void> => {
      try {
        if (validate) await this.client.checkCredentials(serverUrl, username, secret, insecure);
        const login = { username, password: secret };
        config[getServerName(serverUrl)] = login;
        // By no other name do Docker engines know this one in a build.
        if (isDockerHub(serverUrl)) config[`https://${DEFAULT_REGISTRY_API_HOST}/v1/`] = login;
      } catch (error: unknown) {
        console.error(`Error while checking registry credentials ${serverUrl}`, error);
      }
    };
    await Promise.all(this.#registries.map(add));
    return config;
  }

  /** What telemetry learns in place of a registry's location. */
  getRegistryHash({ serverUrl }: Pick<Registry, 'serverUrl'>): string {
    return hashString(serverUrl);
  }

  #findEntry(server: string): Registry | undefined {
    const wanted = server === DEFAULT_REGISTRY_API_HOST ? DEFAULT_REGISTRY : server.toLowerCase();
    return this.#registries.find(({ serverUrl }) => getServerName(serverUrl) === wanted);
  }

  #remove(registry: Registry, isRemoved: (other: Registry) => boolean): void {
    if (this.#registries.some(isRemoved)) {
      // Who listens still finds the entry in the list.
      this.#onDidUnregisterRegistry.fire(Object.freeze({ ...registry }));
      this.#registries = this.#registries.filter(other => !isRemoved(other));
      this.apiSender.send('registry-unregister', withoutSecret(registry));
    }
    this.#track('unregisterRegistry', registry);
  }

  #withdraw(
    suggested: RegistrySuggestedProvider,
    isWithdrawn: (other: RegistrySuggestedProvider) => boolean,
  ): void {
    this.#suggestedRegistries = this.#suggestedRegistries.filter(other => !isWithdrawn(other));
    this.apiSender.send('registry-update', suggested);
  }

  #track(eventName: string, registry: Registry): void {
    const properties = { serverUrl: this.getRegistryHash(registry), total: this.#registries.length };
    this.telemetry.track(eventName, properties);
  }
}

/** Whether two records are about the same registry and of the same owner. */
function isSameEntry(
  one: Pick<Registry, 'serverUrl' | 'source'>,
  other: Pick<Registry, 'serverUrl' | 'source'>,
): boolean {
  return one.serverUrl === other.serverUrl && one.source === other.source;
}

/** As image names have it: people also enter the address of the registry's page. */
function getServerName(serverUrl: string): string {
  return serverUrl
    .toLowerCase()
    .replace(/^https?:\/\//, '')
    .replace(/\/+$/, '');
}

function isSameSuggestion(one: RegistrySuggestedProvider, other: RegistrySuggestedProvider): boolean {
  return one.url === other.url && one.name === other.name;
}

/** The page keeps a log of the events that it gets. */
function withoutSecret({ secret: _, ...registry }: Registry): Omit<Registry, 'secret'> {
  return registry;
}
