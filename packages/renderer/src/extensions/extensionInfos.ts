/*
 * Feeds the store of installed extensions from the main process, sorted for display before they
 * get there.
 */
import type { ExtensionInfo } from '@velkor-desktop/core-api/extension-info';
import { writable } from 'svelte/store';
import { EventFedStore } from '../stores/EventFedStore.ts';
import { extensionEvents } from '../stores/extensionEvents.ts';

/** The extensions by their display names. */
export const extensionInfos = writable<ExtensionInfo[]>([]);

new EventFedStore({
  name: 'extensions',
  store: extensionInfos,
  after: 'system-ready',
  events: [...extensionEvents, 'extensions-updated'],
  load: async () => {
    const extensions = await window.listExtensions();
    // Sorts the received array in place, by the rules of the user's language rather than by
    // character codes.
    return extensions.sort((a, b) => a.displayName.localeCompare(b.displayName));
  },
}).setupWithPause();
