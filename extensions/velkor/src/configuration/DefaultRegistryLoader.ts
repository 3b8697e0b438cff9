import { configuration } from '@velkor-desktop/api';
import type { RegistryConfigurationEntry, RegistryMirror } from './RegistryConfiguration.ts';

const COMPARED = ['blocked', 'insecure', 'location'] as const;

/** An item of the setting. */
interface UserDefaultRegistry {
  registry: RegistryConfigurationEntry;
}

/** An item that belongs to the registry before it, as in the engine's file. */
interface UserDefaultRegistryMirror {
  'registry.mirror': RegistryMirror;
}

/** The registries that the user's or the administrator's settings want in the engine's configuration. */
export class DefaultRegistryLoader {
  loadFromConfiguration(): RegistryConfigurationEntry[] {
    const items = configuration.getConfiguration('registries').get<unknown>('defaults') ?? [];
    if (!Array.isArray(items)) throw new Error('The setting registries.defaults is not a list');
    const entries: RegistryConfigurationEntry[] = [];
    for (const item of items) {
      const {
        registry,
        'registry.mirror': mirror,
      }: Partial<UserDefaultRegistry & UserDefaultRegistryMirror> = Object(item);
      const last = entries.at(-1);
      if (registry) entries.push(structuredClone(registry));
      else if (last && mirror) last.mirror = [...(last.mirror ?? []), { ...mirror }];
    }
    return entries;
  }

  /** Merges the defaults into the existing entries. What the user has set stays. */
  resolveConflicts(defaults: RegistryConfigurationEntry[], existing: RegistryConfigurationEntry[]): void {
    for (const entry of defaults) {
      const { prefix, location, mirror = [] } = entry;
      const known = existing.find(
        other => other.prefix === prefix && (prefix !== undefined || other.location === location),
      );
      if (!known) {
        existing.push(entry);
        continue;
      }
      const differing = COMPARED.filter(key => known[key] !== entry[key]);
      if (differing.length > 0) {
        console.warn(
          `Default user registry ${prefix ?? location} already exists in registries.conf, but properties differ: ${differing.join(', ')}. User settings take precedence.`,
        );
        continue;
      }
      const mirrors = new Set(known.mirror?.map(other => other.location));
      const added = mirror.filter(other => !mirrors.has(other.location));
      if (added.length > 0) known.mirror = [...(known.mirror ?? []), ...added];
    }
  }
}
