import type { IConfigurationNode } from '@velkor-desktop/core-api/configuration';

/** Settings about extensions as such; together they make one section of the settings page. */
export function extensionsNode(properties: IConfigurationNode['properties']): IConfigurationNode {
  return { id: 'preferences.extensions', title: 'Extensions', type: 'object', properties };
}
