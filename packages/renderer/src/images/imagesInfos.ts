import type { EngineImageInfo } from '@velkor-desktop/core-api/image-info';
import ImageIcon from '../icons/ImageIcon.svelte';
import type { ActionTraces } from '../stores/ActionTraces.ts';
import { createResourceStore } from '../stores/createResourceStore.ts';
import { engineEvents } from '../stores/engineEvents.ts';

/** An image as its engine lists it, and what an action is doing to it. */
export interface ListedImage extends EngineImageInfo, ActionTraces {
  status?: string;
}

export const imagesStore = createResourceStore({
  name: 'images',
  icon: ImageIcon,
  events: [
    ...engineEvents,
    'image-pull-event',
    'image-remove-event',
    'image-build-event',
    'registry-register',
    'registry-unregister',
    'image-tag-event',
    'image-untag-event',
    'image-loadfromarchive-event',
  ],
  pageEvents: ['image-build'],
  load: (): Promise<ListedImage[]> => window.listImages(),
  identity: ['engineId', 'Id'],
  status: 'status',
});

/** The images of all engines. */
export const imagesInfos = imagesStore.records;
/** What the images list searches for. */
export const imageSearchPattern = imagesStore.searchPattern;
export const filtered = imagesStore.filtered;
