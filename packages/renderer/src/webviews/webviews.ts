import type { WebviewInfo } from '@velkor-desktop/core-api/webview-info';
import { writable } from 'svelte/store';
import { EventFedStore } from '../stores/EventFedStore.ts';
import { startedGate } from '../stores/startedGate.ts';

/** The pages that extensions show in the main window. */
export const webviews = writable<WebviewInfo[]>([]);

new EventFedStore(
  'webviews',
  webviews,
  startedGate(),
  [
    'extension-stopped',
    'extensions-started',
    'extension-started',
    'webview-create',
    'webview-update',
    'webview-panel-update:title',
    'webview-delete',
  ],
  ['extensions-already-started'],
  () => window.listWebviews(),
).setup();
