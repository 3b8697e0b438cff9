/*
 * Importing this module creates the store and at once sets up an EventFedStore over it, with two
 * provider events and a loader that asks `window`.
 */
import type { ImageCheckerInfo } from '@velkor-desktop/core-api/image-checks';
import { writable } from 'svelte/store';
import { EventFedStore } from '../../stores/EventFedStore.ts';

/** The image checkers that extensions offer. */
export const imageCheckerProviders = writable<ImageCheckerInfo[]>([]);

new EventFedStore({
  name: 'image checker providers',
  store: imageCheckerProviders,
  events: ['image-checker-provider-update', 'image-checker-provider-remove'],
  load: () => window.getImageCheckerProviders(),
}).setup();
