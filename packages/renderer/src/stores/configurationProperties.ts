/*
 * Keeps the registered settings as a flat list, which an EventFedStore loads anew after settings
 * change and extensions start or stop.
 */
import type { IConfigurationPropertyRecordedSchema } from '@velkor-desktop/core-api/configuration';
import { writable } from 'svelte/store';
import { EventFedStore } from './EventFedStore.ts';

/** Every registered setting. */
export const configurationProperties = writable<IConfigurationPropertyRecordedSchema[]>([]);

// With 'system-ready' as its start, no event is passed over as too early.
new EventFedStore({
  name: 'config',
  store: configurationProperties,
  after: 'system-ready',
  events: ['extensions-started', 'extension-started', 'extension-stopped', 'configuration-changed'],
  pageEvents: ['extensions-already-started'],
  load: async () => Object.values(await window.getConfigurationProperties()),
}).setupWithPause();
