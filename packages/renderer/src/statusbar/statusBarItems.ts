import { STATUS_BAR_UPDATED_EVENT_NAME } from '@velkor-desktop/core-api';
import type { StatusBarEntryDescriptor } from '@velkor-desktop/core-api/status-bar-entry';
import { writable } from 'svelte/store';
import { EventFedStore } from '../stores/EventFedStore.ts';

/** What the application and its extensions show in the status bar. */
export const statusBarItems = writable<StatusBarEntryDescriptor[]>([]);

new EventFedStore(
  'status bar',
  statusBarItems,
  () => true,
  [STATUS_BAR_UPDATED_EVENT_NAME],
  ['system-ready'],
  () => window.getStatusBarEntries(),
).setup();
