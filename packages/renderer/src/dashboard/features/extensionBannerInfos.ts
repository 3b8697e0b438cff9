import type { ExtensionBanner } from '@velkor-desktop/core-api/extension-recommendation';
import { writable } from 'svelte/store';
import { EventFedStore } from '../../stores/EventFedStore.ts';
import { extensionEvents } from '../../stores/extensionEvents.ts';

/** Extensions that are recommended to the user. */
export const extensionBannerInfos = writable<ExtensionBanner[]>([]);

new EventFedStore({
  name: 'extension banners',
  store: extensionBannerInfos,
  after: 'system-ready',
  events: [
    ...extensionEvents,
    // Says whether they can be installed.
    'refresh-catalog',
    'configuration-changed',
  ],
  load: () => window.getExtensionBanners(),
}).setupWithPause();
