import type { IConfigurationPropertyRecordedSchema } from '@velkor-desktop/core-api/configuration';
import { writable } from 'svelte/store';
import { EventFedStore } from './EventFedStore.ts';

/** Every registered setting. */
export const configurationProperties = writable<IConfigurationPropertyRecordedSchema[]>([]);

new EventFedStore(
  'config',
  configurationProperties,
  () => true,
  ['extensions-started', 'extension-started', 'extension-stopped', 'configuration-changed'],
  ['system-ready', 'extensions-already-started'],
  async () => Object.values(await window.getConfigurationProperties()),
).setupWithPause();
