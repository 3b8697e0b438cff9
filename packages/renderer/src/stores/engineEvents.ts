import type { EventEntry } from './EventFedStore.ts';

/** What may bring or take away an engine, and with it all that it keeps. */
export const engineEvents: readonly EventEntry[] = [
  'extension-started',
  'extension-stopped',
  'extensions-started',
  'provider-change',
  'provider-container-connection-update-status',
];
