import { execFile } from 'node:child_process';
import { promisify } from 'node:util';
import { ProxyState } from '@velkor-desktop/core-api';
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
    this.#state = state;
    await this.#configuration.update('enabled', state);
    await (state === ProxyState.PROXY_SYSTEM ? this.setProxy() : this.#change(this.#load()));
    this.#onDidStateChange.fire(this.isEnabled());
  }

  /** Takes and saves the settings. As long as the system's proxy is used, it counts and not what is given. */
  async setProxy(settings?: ProxySettings): Promise<void> {
    const isSystem = this.#state === ProxyState.PROXY_SYSTEM;
    const isManual = this.#state === ProxyState.PROXY_MANUAL;
    const chosen = isSystem ? this.#load() : isManual && settings ? normalize(settings) : settings;
    if (!(await this.#change(chosen))) return;

    const current = this.#settings;
    if (current) this.#onDidUpdateProxy.fire(current);
    // The system gives its login again at each start; the settings file is no place for it.
    const toSave = isSystem ? withoutLogin : (address?: string) => address;
    await this.#configuration.update('http', toSave(current?.httpProxy));
    await this.#configuration.update('https', toSave(current?.httpsProxy));
    await this.#configuration.update('no', current?.noProxy);
  }

  async updateFromConfiguration(): Promise<void> {
    this.#state = toProxyState(this.#configuration.get('enabled'));
    await this.#change(this.#load());
  }

  /** Makes the process's own fetch function use the proxy. */
  overrideFetch(): void {
    globalThis.fetch = createProxiedFetch(globalThis.fetch, this, this.certificates);
  }

  /** Updates through it aren't announced as the user's, and so don't come back here. */
  get #configuration(): Configuration {
    return this.configurationRegistry.getConfiguration('proxy');
  }

  async #load(): Promise<ProxySettings | undefined> {
    switch (this.#state) {
      case ProxyState.PROXY_SYSTEM: {
        const run = promisify(execFile);
        return getSystemProxySettings(this.host, (program, args) =>
          run(program, args, { windowsHide: true }),
        );
      }
      case ProxyState.PROXY_MANUAL:
        return normalize({
          httpProxy: this.#configuration.get('http'),
          httpsProxy: this.#configuration.get('https'),
          noProxy: this.#configuration.get('no'),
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

function normalize({ httpProxy, httpsProxy, noProxy }: ProxySettings): ProxySettings {
  return {
    httpProxy: normalizeProxyUrl(httpProxy),
    httpsProxy: normalizeProxyUrl(httpsProxy),
    noProxy,
  };
}

function withoutLogin(address?: string): string | undefined {
  return address?.replace(/^([a-z][\w+.-]*:\/\/)?.*@/i, '$1');
}
