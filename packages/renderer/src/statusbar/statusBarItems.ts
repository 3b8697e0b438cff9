import { STATUS_BAR_UPDATED_EVENT_NAME } from '@velkor-desktop/core-api';
import type { StatusBarEntryDescriptor } from '@velkor-desktop/core-api/status-bar-entry';
import { writable } from 'svelte/store';
import { EventFedStore } from '../stores/EventFedStore.ts';

/** What the application and its extensions show in the status bar. */
export const statusBarItems = writable<StatusBarEntryDescriptor[]>([]);

new EventFedStore({
  name: 'status bar',
  store: statusBarItems,
  after: 'system-ready',
  events: [STATUS_BAR_UPDATED_EVENT_NAME],
  load: () => window.getStatusBarEntries(),
}).setupWithPause();
