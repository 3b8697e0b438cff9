/*
 * Keeps the list of extension pages in step with the main process. Importing the module is enough
 * to set this up; the list is loaded as a whole through `listWebviews`, not patched by event.
 */
import type { WebviewInfo } from '@velkor-desktop/core-api/webview-info';
import { writable } from 'svelte/store';
import { EventFedStore } from '../stores/EventFedStore.ts';

/** The pages that extensions show in the main window. */
export const webviews = writable<WebviewInfo[]>([]);

new EventFedStore({
  name: 'webviews',
  store: webviews,
  events: [
    'extension-stopped',
    'extensions-started',
    'extension-started',
    'webview-create',
    'webview-update',
    'webview-panel-update:title',
    'webview-delete',
  ],
  load: () => window.listWebviews(),
}).setupWithPause();
