import type { Registry } from '@velkor-desktop/api';
import type { RegistryConfiguration, RegistryConfigurationEntry } from './RegistryConfiguration.ts';

type ConfiguredRegistry = Pick<Registry, 'serverUrl' | 'insecure'>;

/** The entries of the application's registries in the engine's configuration. A login counts also when that can't be changed. */
export class RegistryEntries {
  constructor(private readonly configuration: RegistryConfiguration) {}

  /** Resolves with what tells of a server whether the engine trusts it without a valid certificate, as far as that is set. */
  async readInsecure(): Promise<(serverUrl: string) => boolean | undefined> {
    const entries = await this.#read();
    return serverUrl => entries.find(({ location }) => location === toLocation(serverUrl))?.insecure;
  }

  /** An entry that is there stays as it is. */
  async add(registry: ConfiguredRegistry): Promise<void> {
    await this.#put(registry, (known, insecure) => {
      if ((known.insecure ?? false) === insecure) return;
      console.warn(
        `Registry ${known.location} already exists in registries.conf.\nSkipping to avoid conflicts. Please resolve manually by editing registries.conf.`,
      );
    });
  }

  async update(registry: ConfiguredRegistry): Promise<void> {
    await this.#put(registry, (known, insecure) => {
      known.insecure = insecure;
    });
  }

  /** Leaves an entry to which the user has added something. */
  async remove(serverUrl: string): Promise<void> {
    const location = toLocation(serverUrl);
    try {
      await this.configuration.changeRegistriesConfContent(file => {
        file.registry = file.registry.filter(entry => entry.location !== location || !isOwn(entry));
      });
    } catch (error: unknown) {
      console.error('Error removing registry from registries.conf', serverUrl, error);
    }
  }

  async #read(): Promise<RegistryConfigurationEntry[]> {
    try {
      return (await this.configuration.readRegistriesConfContent()).registry;
    } catch (error: unknown) {
      console.error('Error reading registries.conf', error);
      return [];
    }
  }

  async #put(
    { serverUrl, insecure = false }: ConfiguredRegistry,
    handleKnown: (known: RegistryConfigurationEntry, insecure: boolean) => void,
  ): Promise<void> {
    const location = toLocation(serverUrl);
    try {
      await this.configuration.changeRegistriesConfContent(({ registry }) => {
        const known = registry.find(entry => entry.location === location);
        if (known) handleKnown(known, insecure);
        // Others need none, and with a new file the engine no longer reads the system's, with its mirrors.
        else if (insecure) registry.push({ location, insecure });
      });
    } catch (error: unknown) {
      console.error('Error updating registries.conf for registry', serverUrl, error);
    }
  }
}

/** Whether the entry holds nothing that the user has added. */
function isOwn(entry: RegistryConfigurationEntry): boolean {
  return Object.keys(entry).every(key => key === 'location' || key === 'insecure');
}

function toLocation(serverUrl: string): string {
  return serverUrl.replace(/^https?:\/\//, '');
}
