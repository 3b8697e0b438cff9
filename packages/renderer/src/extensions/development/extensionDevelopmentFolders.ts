/*
 * Feeds the store of development folders from the main process. Starting and stopping count as
 * well as changes to the folders, since a row's actions depend on the state of its extension.
 */
import type { ExtensionDevelopmentFolderInfo } from '@velkor-desktop/core-api/extension-development-folder-info';
import { writable } from 'svelte/store';
import { EventFedStore } from '../../stores/EventFedStore.ts';

/** The folders of the extensions that the user is developing. */
export const extensionDevelopmentFolders = writable<ExtensionDevelopmentFolderInfo[]>([]);

new EventFedStore({
  name: 'extensionDevelopmentFolders',
  store: extensionDevelopmentFolders,
  events: [
    'extension-stopped',
    'extension-started',
    'extensions-started',
    'extensions-development-folders-changed',
  ],
  load: () => window.listExtensionDevelopmentFolders(),
}).setup();
