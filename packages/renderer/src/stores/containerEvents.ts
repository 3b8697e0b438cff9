import type { EventEntry } from './EventFedStore.ts';

/** What happens to a container, and changes also what it is in or uses. */
export const containerEvents: readonly EventEntry[] = [
  'container-created-event',
  'container-init-event',
  'container-started-event',
  'container-stopped-event',
  'container-die-event',
  'container-kill-event',
  'container-removed-event',
];
