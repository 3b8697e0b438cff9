import type { ImageFilesInfo } from '@velkor-desktop/core-api/image-files';
import { writable } from 'svelte/store';
import { EventFedStore } from '../../stores/EventFedStore.ts';
import { startedGate } from '../../stores/startedGate.ts';

/** What extensions offer to look into images. */
export const imageFilesProviders = writable<ImageFilesInfo[]>([]);

new EventFedStore(
  'image files providers',
  imageFilesProviders,
  startedGate(),
  ['image-files-provider-update', 'image-files-provider-remove'],
  ['extensions-already-started'],
  () => window.getImageFilesProviders(),
).setup();
