import { PreferredRegistriesSettings } from '@velkor-desktop/core-api';
import { DEFAULT_REGISTRY } from '@velkor-desktop/core-api/image-registry';

/** The registries to search for an image, the user's favourites first; the default one is always among them. */
export async function getPreferredRegistries(): Promise<string[]> {
  const { SectionName, Preferred } = PreferredRegistriesSettings;
  const setting = await window.getConfigurationValue(`${SectionName}.${Preferred}`);
  const names = typeof setting === 'string' ? setting.split(',').map(name => name.trim()) : [];
  const registries = names.filter(name => name !== '');
  return registries.includes(DEFAULT_REGISTRY) ? registries : [...registries, DEFAULT_REGISTRY];
}
