import type { EventEntry } from './EventFedStore.ts';

/** What changes which extensions there are, and what they are doing. */
export const extensionEvents: readonly EventEntry[] = [
  'extension-starting',
  'extension-started',
  'extension-stopping',
  'extension-stopped',
  'extension-removed',
  'extensions-started',
];
