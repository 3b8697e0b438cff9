/*
 * Keeps the list of images in step with the engines and offers a view of it narrowed by the search
 * pattern. Loading this module is enough to set that going. Once startedGate has seen
 * `extensions-already-started`, the listed events lead to a new window.listImages call, and
 * filtered follows both the list and the pattern.
 */
import type { EngineImageInfo } from '@velkor-desktop/core-api/image-info';
import { writable } from 'svelte/store';
import ImageIcon from '../icons/ImageIcon.svelte';
import { EventFedStore } from './EventFedStore.ts';
import { engineEvents } from './engineEvents.ts';
import { filterByText } from './filterByText.ts';
import { startedGate } from './startedGate.ts';

/** The images of all engines. */
export const imagesInfos = writable<EngineImageInfo[]>([]);

/** What the images list searches for. */
export const imageSearchPattern = writable('');

export const filtered = filterByText(imagesInfos, imageSearchPattern);

new EventFedStore(
  'images',
  imagesInfos,
  startedGate(),
  [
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
  ['image-build', 'extensions-already-started'],
  () => window.listImages(),
  ImageIcon,
).setupWithDebounce();
