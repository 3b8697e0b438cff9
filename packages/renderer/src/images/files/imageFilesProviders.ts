/*
 * Importing this module creates the store and sets up the EventFedStore that ties it to two
 * provider events and a loader on `window`.
 */
import type { ImageFilesInfo } from '@velkor-desktop/core-api/image-files';
import { writable } from 'svelte/store';
import { EventFedStore } from '../../stores/EventFedStore.ts';

/** What extensions offer to look into images. */
export const imageFilesProviders = writable<ImageFilesInfo[]>([]);

new EventFedStore({
  name: 'image files providers',
  store: imageFilesProviders,
  events: ['image-files-provider-update', 'image-files-provider-remove'],
  load: () => window.getImageFilesProviders(),
}).setup();
