import type { ExtensionInfo } from '@velkor-desktop/core-api/extension-info';
import { writable } from 'svelte/store';
import { EventFedStore } from '../stores/EventFedStore.ts';
import { extensionEvents } from '../stores/extensionEvents.ts';

/** The extensions by their display names. */
export const extensionInfos = writable<ExtensionInfo[]>([]);

new EventFedStore(
  'extensions',
  extensionInfos,
  () => true,
  [...extensionEvents, 'extensions-updated'],
  ['system-ready'],
  async () => {
    const extensions = await window.listExtensions();
    return extensions.sort((a, b) => a.displayName.localeCompare(b.displayName));
  },
).setupWithPause();
