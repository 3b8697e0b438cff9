import { execFile } from 'node:child_process';
import { promisify } from 'node:util';
import { PROXY_CONFIG_KEYS, ProxyState } from '@velkor-desktop/core-api';
import { ANSWER_TIME_LIMIT } from '@velkor-desktop/core-api/askProgram';
import { type Configuration, IConfigurationRegistry } from '@velkor-desktop/core-api/configuration';
import { EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';
import type { ProxySettings } from '@velkor-desktop/core-api/proxy-settings';
import { inject, injectable } from 'inversify';
import { Certificates } from '../certificates/Certificates.ts';
import { Host } from '../host/Host.ts';
import { createProxiedFetch } from './createProxiedFetch.ts';
import { getSystemProxySettings } from './getSystemProxySettings.ts';
import { normalizeProxyUrl } from './normalizeProxyUrl.ts';
import { proxyConfiguration } from './proxyConfiguration.ts';

/** Knows the proxy for outgoing requests: the system's, one that the user has entered, or none. */
@injectable()
export class ProxyService {
  #state: ProxyState = ProxyState.PROXY_SYSTEM;
  #settings: ProxySettings | undefined;
  #lastChange = 0;

  readonly #onDidUpdateProxy = new EventEmitter<ProxySettings>();
  readonly onDidUpdateProxy = this.#onDidUpdateProxy.event;
  readonly #onDidStateChange = new EventEmitter<boolean>();
  /** With whether a proxy is used now. */
  readonly onDidStateChange = this.#onDidStateChange.event;

  constructor(
    @inject(IConfigurationRegistry) private readonly configurationRegistry: IConfigurationRegistry,
    @inject(Certificates) private readonly certificates: Certificates,
    @inject(Host) private readonly host: Host,
  ) {}

  async init(): Promise<void> {
    this.configurationRegistry.registerConfigurations([proxyConfiguration]);
    this.configurationRegistry.onDidChangeConfiguration(({ key }) => {
      if (!key.startsWith('proxy.')) return;
      this.updateFromConfiguration().catch((error: unknown) => {
        console.error('Unable to follow the changed proxy settings', error);
      });
    });
    await this.updateFromConfiguration();
    this.overrideFetch();
  }

  /** The current settings. */
  get proxy(): ProxySettings | undefined {
    return this.#settings;
  }

  isEnabled(): boolean {
    const { httpProxy, httpsProxy } = this.#settings ?? {};
    return this.#state !== ProxyState.PROXY_DISABLED && (httpProxy ?? httpsProxy) !== undefined;
  }

  getState(): ProxyState {
    return this.#state;
  }

  async setState(state: ProxyState): Promise<void> {
    if (!this.#isLocked(PROXY_CONFIG_KEYS.ENABLED)) {
      this.#state = state;
      await this.#save(PROXY_CONFIG_KEYS.ENABLED, state);
    }
    await (this.#state === ProxyState.PROXY_SYSTEM ? this.setProxy() : this.#change(this.#load()));
    this.#onDidStateChange.fire(this.isEnabled());
  }

  /** Takes and saves the settings. As long as the system's proxy is used, it counts and not what is given. */
  async setProxy(settings?: ProxySettings): Promise<void> {
    const isSystem = this.#state === ProxyState.PROXY_SYSTEM;
    const isManual = this.#state === ProxyState.PROXY_MANUAL;
    const chosen = isSystem ? this.#load() : isManual && settings ? this.#complete(settings) : settings;
    if (!(await this.#change(chosen))) return;

    const current = this.#settings;
    // Who hears of addresses uses them; while no proxy is wanted, they are only kept.
    if (current && this.#state !== ProxyState.PROXY_DISABLED) this.#onDidUpdateProxy.fire(current);
    // The system gives its login again at each start; the settings file is no place for it.
    const toSave = isSystem ? withoutLogin : (address?: string) => address;
    await this.#save(PROXY_CONFIG_KEYS.HTTP, toSave(current?.httpProxy));
    await this.#save(PROXY_CONFIG_KEYS.HTTPS, toSave(current?.httpsProxy));
    await this.#save(PROXY_CONFIG_KEYS.NO_PROXY, current?.noProxy);
  }

  async updateFromConfiguration(): Promise<void> {
    this.#state = toProxyState(this.#configuration.get(PROXY_CONFIG_KEYS.ENABLED));
    await this.#change(this.#load());
  }

  /** Makes the process's own fetch function use the proxy. */
  overrideFetch(): void {
    globalThis.fetch = createProxiedFetch(globalThis.fetch, this, this.certificates);
  }

  get #configuration(): Configuration {
    return this.configurationRegistry.getConfiguration();
  }

  #isLocked(key: string): boolean {
    return this.configurationRegistry.getConfigurationProperties()[key]?.locked === true;
  }

  /** Isn't announced as the user's change, and so doesn't come back here. */
  async #save(key: string, value: unknown): Promise<void> {
    if (!this.#isLocked(key)) await this.#configuration.update(key, value);
  }

  /** What the administrator has locked counts, whatever is given. */
  #complete({ httpProxy, httpsProxy, noProxy }: ProxySettings): ProxySettings {
    const choose = (key: string, given?: string): string | undefined =>
      this.#isLocked(key) ? this.#configuration.get(key) : given;
    return {
      httpProxy: normalizeProxyUrl(choose(PROXY_CONFIG_KEYS.HTTP, httpProxy)),
      httpsProxy: normalizeProxyUrl(choose(PROXY_CONFIG_KEYS.HTTPS, httpsProxy)),
      noProxy: choose(PROXY_CONFIG_KEYS.NO_PROXY, noProxy),
    };
  }

  async #load(): Promise<ProxySettings | undefined> {
    switch (this.#state) {
      case ProxyState.PROXY_SYSTEM: {
        const run = promisify(execFile);
        return getSystemProxySettings(this.host, (program, args) =>
          run(program, args, { windowsHide: true, timeout: ANSWER_TIME_LIMIT }),
        );
      }
      case ProxyState.PROXY_MANUAL:
        return this.#complete({
          httpProxy: this.#configuration.get(PROXY_CONFIG_KEYS.HTTP),
          httpsProxy: this.#configuration.get(PROXY_CONFIG_KEYS.HTTPS),
          noProxy: this.#configuration.get(PROXY_CONFIG_KEYS.NO_PROXY),
        });
      case ProxyState.PROXY_DISABLED:
        return undefined;
    }
  }

  /** While the system is being asked, the user may choose something else; its late answer then no longer counts. */
  async #change(settings: Promise<ProxySettings | undefined> | ProxySettings | undefined): Promise<boolean> {
    const change = ++this.#lastChange;
    const awaited = await settings;
    if (change !== this.#lastChange) return false;
    this.#settings = awaited;
    return true;
  }
}

/** Older settings files say only whether the user's own proxy is used. */
function toProxyState(value: unknown): ProxyState {
  if (value === true) return ProxyState.PROXY_MANUAL;
  return Object.values(ProxyState).find(state => state === value) ?? ProxyState.PROXY_SYSTEM;
}

function withoutLogin(address?: string): string | undefined {
  return address?.replace(/^([a-z][\w+.-]*:\/\/)?.*@/i, '$1');
}
