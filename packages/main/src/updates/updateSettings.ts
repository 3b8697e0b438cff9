/*
 * Defines the update command's name, the keys of the update settings and the configuration node
 * that describes them. The keys serve both as property names here and for reading the values, so
 * the two can't drift apart.
 */
import type { IConfigurationNode } from '@velkor-desktop/core-api/configuration';
import type { Host } from '../host/Host.ts';
import { isWindows } from '../host/platform.ts';

export const UPDATE_COMMAND = 'update';

export const REMINDER = 'preferences.update.reminder';
export const DISABLE_DIFFERENTIAL_DOWNLOAD = 'preferences.update.disableDifferentialDownload';
export const APP_UPDATE = 'preferences.update.appUpdate';

/**
 * On Windows, updates are downloaded whole by default; elsewhere only the differences are. That
 * setting is marked hidden.
 */
export function updateSettings(host: Host, productName: string): IConfigurationNode {
  return {
    id: 'preferences.update',
    title: 'Update',
    type: 'object',
    properties: {
      [REMINDER]: {
        description: `Configure whether you receive update reminders when starting ${productName}`,
        type: 'string',
        enum: ['startup', 'never'],
        default: 'startup',
      },
      [DISABLE_DIFFERENTIAL_DOWNLOAD]: {
        description: 'Download updates as a whole, not only what differs',
        type: 'boolean',
        default: isWindows(host),
        hidden: true,
      },
      [APP_UPDATE]: { description: 'Check for application updates', type: 'boolean', default: true },
    },
  };
}
