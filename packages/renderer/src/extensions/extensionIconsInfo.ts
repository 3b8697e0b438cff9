/*
 * Feeds the store of contributed icons from `window.listIcons`, with icon updates and extensions
 * starting or stopping as its events.
 */
import type { IconInfo } from '@velkor-desktop/core-api/icon';
import { writable } from 'svelte/store';
import { EventFedStore } from '../stores/EventFedStore.ts';

/** The icons that extensions contribute. */
export const extensionIconsInfo = writable<IconInfo[]>([]);

new EventFedStore({
  name: 'icons',
  store: extensionIconsInfo,
  events: ['icon-update', 'extension-stopped', 'extensions-started'],
  load: () => window.listIcons(),
}).setup();
