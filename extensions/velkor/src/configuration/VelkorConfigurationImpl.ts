import { join } from 'node:path';
import { configuration, type ExtensionContext, env, type ProxySettings, proxy } from '@velkor-desktop/api';
import { configurationFolder } from '../engine/engineFolders.ts';
import { isTable, TomlFile, type TomlTable } from '../files/TomlFile.ts';
import type { Machines } from '../machines/Machines.ts';
import { RegistryConfigurationImpl } from './RegistryConfigurationImpl.ts';
import type { VelkorConfiguration } from './VelkorConfiguration.ts';

const ROSETTA_SETTING = 'setting.rosetta';

/** The provider that the engine takes when its configuration names none. */
const DEFAULT_PROVIDER = 'applehv';

const NEW_FILE = `[containers]

[engine]
env = []

[machine]

[network]

[secrets]

[configmaps]
`;

/** Keeps `containers.conf` in step with the application's settings. */
export class VelkorConfigurationImpl implements VelkorConfiguration {
  readonly #file = new TomlFile(() => this.getContainersFileLocation(), NEW_FILE);

  readonly registryConfiguration: RegistryConfigurationImpl;

  constructor(
    private readonly extensionContext: Pick<ExtensionContext, 'subscriptions'>,
    machines: Machines,
  ) {
    this.registryConfiguration = new RegistryConfigurationImpl(machines);
  }

  async init(): Promise<void> {
    await this.registryConfiguration.init();
    const { subscriptions } = this.extensionContext;
    const follow = (change: Promise<void>): void => {
      change.catch((error: unknown) => console.error('Unable to update containers.conf', error));
    };
    proxy.onDidUpdateProxy(settings => follow(this.updateProxySettings(settings)), undefined, subscriptions);
    proxy.onDidStateChange(
      enabled => follow(this.updateProxySettings(enabled ? proxy.getProxySettings() : undefined)),
      undefined,
      subscriptions,
    );
    if (!env.isMac) return;
    configuration.onDidChangeConfiguration(
      event => {
        if (event.affectsConfiguration(`velkor.${ROSETTA_SETTING}`)) follow(this.handleRosettaSetting());
      },
      undefined,
      subscriptions,
    );
  }

  getContainersFileLocation(): string {
    return join(configurationFolder(), 'containers.conf');
  }

  /** Without settings the engine uses no proxy. What the user has written in capitals stays. */
  updateProxySettings(settings: ProxySettings = {}): Promise<void> {
    const variables = [
      ['http_proxy', settings.httpProxy],
      ['https_proxy', settings.httpsProxy],
      ['no_proxy', settings.noProxy],
    ] as const;
    return this.#file.change(document => {
      const known = valueIn(document, 'engine', 'env');
      const entries = readEnvironment(known);
      for (const [name, value] of variables) {
        const index = entries.findIndex(entry => entry.startsWith(`${name}=`));
        const entry = value ? [`${name}=${value}`] : [];
        if (index === -1) entries.push(...entry);
        else entries.splice(index, 1, ...entry);
      }
      if (known || entries.length > 0) setValue(document, 'engine', 'env', entries);
    });
  }

  async isRosettaEnabled(): Promise<boolean> {
    return valueIn(await this.#file.read(), 'machine', 'rosetta') !== false;
  }

  updateRosettaSetting(useRosetta: boolean): Promise<void> {
    return this.#file.change(document => setValue(document, 'machine', 'rosetta', useRosetta));
  }

  updateMachineProviderSettings(provider: string): Promise<void> {
    const value = provider === DEFAULT_PROVIDER ? undefined : provider;
    return this.#file.change(document => setValue(document, 'machine', 'provider', value));
  }

  protected handleRosettaSetting(): Promise<void> {
    return this.updateRosettaSetting(configuration.getConfiguration('velkor').get(ROSETTA_SETTING, true));
  }
}

function valueIn(document: TomlTable, table: string, key: string): unknown {
  const known = document[table];
  return isTable(known) ? known[key] : undefined;
}

function setValue(document: TomlTable, table: string, key: string, value: unknown): void {
  const known = document[table];
  if (value !== undefined) document[table] = { ...(isTable(known) ? known : {}), [key]: value };
  else if (isTable(known)) delete known[key];
}

function readEnvironment(value: unknown): string[] {
  if (!value) return [];
  const isText = (entry: unknown): entry is string => typeof entry === 'string';
  if (Array.isArray(value) && value.every(isText)) return [...value];
  throw new Error('env in the table engine of containers.conf is not a list of texts');
}
