import type { ViewInfo } from '@velkor-desktop/core-api/view';
import { writable } from 'svelte/store';
import { EventFedStore } from './EventFedStore.ts';
import { startedGate } from './startedGate.ts';

/** How extensions decorate the rows of lists. */
export const viewsContributions = writable<ViewInfo[]>([]);

new EventFedStore(
  'views',
  viewsContributions,
  startedGate(),
  ['extension-stopped', 'extensions-started', 'extension-started'],
  ['extensions-already-started'],
  () => window.listViewsContributions(),
).setup();
