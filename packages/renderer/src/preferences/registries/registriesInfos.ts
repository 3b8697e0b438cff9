import type { IconSource } from '@velkor-desktop/core-api/icon-source';
import type { Registry, RegistrySuggestedProvider } from '@velkor-desktop/core-api/image-registry';
import { writable } from 'svelte/store';
import { throttle } from '../../stores/throttle.ts';

/** A registry as it is shown: a well-known one with its name and icon. */
export interface RegistryInfo extends Registry {
  name?: string;
  icon?: IconSource;
}

/** The registries for which the user has credentials. */
export const registriesInfos = writable<RegistryInfo[]>([]);

/** The well-known ones that aren't among them. */
export const registriesSuggestedInfos = writable<RegistrySuggestedProvider[]>([]);

let loads = 0;

async function loadRegistries(): Promise<void> {
  const load = ++loads;
  try {
    const [registries, suggested] = await Promise.all([
      window.getImageRegistries(),
      window.getImageSuggestedRegistries(),
    ]);
    // A newer load has begun since, and knows more.
    if (load < loads) return;
    const hostOf = ({ serverUrl }: Registry): string => serverUrl.replace('https://', '');
    const hosts = new Set(registries.map(hostOf));
    registriesInfos.set(
      registries.map(registry => {
        const known = suggested.find(({ url }) => url === hostOf(registry));
        return known ? { ...registry, name: known.name, icon: known.icon } : registry;
      }),
    );
    registriesSuggestedInfos.set(suggested.filter(({ url }) => !hosts.has(url)));
  } catch (error: unknown) {
    console.error('Failed to fetch registries entries', error);
  }
}

// Extensions register many registries at once.
const follow = throttle(() => void loadRegistries());
for (const event of [
  'registry-register',
  'registry-unregister',
  'registry-update',
  'extensions-started',
] as const) {
  window.events.receive(event, follow);
}
window.addEventListener('system-ready', follow);
