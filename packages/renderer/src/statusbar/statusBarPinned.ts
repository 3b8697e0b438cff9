import type { PinOption } from '@velkor-desktop/core-api/pin-option';
import { STATUS_BAR_PIN_CONSTANTS } from '@velkor-desktop/core-api/status-bar';
import { writable } from 'svelte/store';
import { EventFedStore } from '../stores/EventFedStore.ts';

/** The providers that can be pinned to the status bar, and which of them are. */
export const statusBarPinned = writable<PinOption[]>([]);

new EventFedStore({
  name: 'status bar pinned',
  store: statusBarPinned,
  after: 'system-ready',
  events: [STATUS_BAR_PIN_CONSTANTS.PIN_OPTIONS_UPDATE],
  load: () => window.getStatusBarPinOptions(),
}).setupWithPause();
