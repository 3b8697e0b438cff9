/*
 * Describes the two login settings, with the product's name in their descriptions. StartOnLogin
 * registers them and reacts to their keys.
 */
import type { IConfigurationNode } from '@velkor-desktop/core-api/configuration';

export const START = 'preferences.login.start';
export const MINIMIZE = 'preferences.login.minimize';

/**
 * START is on by default, so an entry without syncStartupPreference is enabled at the first start
 * unless the user has chosen otherwise.
 */
export function loginSettings(productName: string): IConfigurationNode[] {
  return [
    {
      id: START,
      title: 'Start on login',
      type: 'object',
      properties: {
        [START]: { description: `Start ${productName} when you log in`, type: 'boolean', default: true },
      },
    },
    {
      id: MINIMIZE,
      title: 'Minimize on login',
      type: 'object',
      properties: {
        [MINIMIZE]: {
          description: `Minimize ${productName} when you log in`,
          type: 'boolean',
          default: false,
        },
      },
    },
  ];
}
