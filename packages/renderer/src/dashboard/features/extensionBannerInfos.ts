import type { ExtensionBanner } from '@velkor-desktop/core-api/extension-recommendation';
import { writable } from 'svelte/store';
import { EventFedStore } from '../../stores/EventFedStore.ts';
import { extensionEvents } from '../../stores/extensionEvents.ts';

/** Extensions that are recommended to the user. */
export const extensionBannerInfos = writable<ExtensionBanner[]>([]);

new EventFedStore(
  'extension banners',
  extensionBannerInfos,
  () => true,
  [
    ...extensionEvents,
    // Says whether they can be installed.
    'refresh-catalog',
    'configuration-changed',
  ],
  ['system-ready'],
  () => window.getExtensionBanners(),
).setup();
