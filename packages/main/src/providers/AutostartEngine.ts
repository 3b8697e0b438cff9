/*
 * Gives each registered provider a boolean setting and runs the autostart of those whose setting
 * is on. `init` has to come first, because the registry refuses autostarts while it has no engine.
 * `registerProvider` then fills a map from internal id to extension id, which `start` goes through
 * once at launch and again whenever a setting changes to `true`. Failures are logged and stay with
 * the provider concerned.
 */
import { IConfigurationRegistry } from '@velkor-desktop/core-api/configuration';
import { Disposable } from '@velkor-desktop/core-api/events/Disposable';
import { inject, injectable, preDestroy } from 'inversify';
import { ProductConfiguration } from '../product/ProductConfiguration.ts';
import { ProviderRegistry } from './ProviderRegistry.ts';

const SETTING = 'engine.autostart';

/** Starts providers with the application, as far as the user wants it. */
@injectable()
export class AutostartEngine {
  /** By internal id. */
  readonly #extensionIds = new Map<string, string>();
  #subscription: Disposable | undefined;

  constructor(
    @inject(IConfigurationRegistry) private readonly configurationRegistry: IConfigurationRegistry,
    @inject(ProviderRegistry) private readonly providerRegistry: Pick<ProviderRegistry, 'autostarts'>,
    @inject(ProductConfiguration) private readonly product: Pick<ProductConfiguration, 'name'>,
  ) {}

  init(): void {
    this.providerRegistry.autostarts.registerAutostartEngine(this);
  }

  /** Lets the user decide whether the provider starts with the application. */
  registerProvider(extensionId: string, extensionDisplayName: string, internalId: string): Disposable {
    // Two providers of one extension have separate entries but the same setting key, so switching
    // it on starts both.
    this.#extensionIds.set(internalId, extensionId);
    const key = `${sectionOf(extensionId)}.${SETTING}`;
    this.configurationRegistry.registerConfigurations([
      {
        id: key,
        title: `Autostart ${extensionDisplayName} engine`,
        type: 'object',
        extension: { id: extensionId },
        properties: {
          [key]: {
            description: `Autostart ${extensionDisplayName} engine when launching ${this.product.name}`,
            type: 'boolean',
            default: true,
            scope: ['DEFAULT', 'Onboarding'],
          },
        },
      },
    ]);
    return Disposable.create(() => this.#extensionIds.delete(internalId));
  }

  /** To be called once, when the extensions have started. Doesn't wait for the providers. */
  start(): void {
    for (const [internalId, extensionId] of this.#extensionIds) {
      const configuration = this.configurationRegistry.getConfiguration(sectionOf(extensionId));
      // The fallback matches the default registered above: without a choice by the user, the
      // provider starts.
      if (configuration.get(SETTING, true)) this.#autostart(internalId, extensionId);
    }
    // A second call to `start` would overwrite the subscription, and `dispose` could no longer end
    // the first one.
    this.#subscription = this.configurationRegistry.onDidChangeConfiguration(({ key, value }) => {
      // Switching the setting off stops nothing; it only counts at the next launch.
      if (value !== true) return;
      // Reads the map at the time of the change, so this also reaches providers registered after
      // `start`. For the extension `me.off` the key is `preferences.me.off.engine.autostart`.
      for (const [internalId, extensionId] of this.#extensionIds) {
        if (key === `${sectionOf(extensionId)}.${SETTING}`) this.#autostart(internalId, extensionId);
      }
    });
  }

  @preDestroy()
  dispose(): void {
    this.#subscription?.dispose();
  }

  #autostart(internalId: string, extensionId: string): void {
    console.log(`Autostarting ${extensionId} container engine`);
    // Not awaited, so a slow provider doesn't hold up the next one, and a rejection is handled
    // here.
    this.providerRegistry.autostarts.runAutostart(internalId).catch((error: unknown) => {
      console.error(`Failed to autostart ${extensionId} container engine`, error);
    });
  }
}

function sectionOf(extensionId: string): string {
  return `preferences.${extensionId}`;
}
