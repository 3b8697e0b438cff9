/*
 * Holds the view contributions of extensions and loads them anew when extensions start or stop,
 * since either can change what is contributed.
 */
import type { ViewInfo } from '@velkor-desktop/core-api/view';
import { writable } from 'svelte/store';
import { EventFedStore } from './EventFedStore.ts';

/** How extensions decorate the rows of lists. */
export const viewsContributions = writable<ViewInfo[]>([]);

new EventFedStore({
  name: 'views',
  store: viewsContributions,
  events: ['extension-stopped', 'extensions-started', 'extension-started'],
  load: () => window.listViewsContributions(),
}).setup();
