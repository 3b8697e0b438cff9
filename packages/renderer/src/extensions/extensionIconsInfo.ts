import type { IconInfo } from '@velkor-desktop/core-api/icon';
import { writable } from 'svelte/store';
import { EventFedStore } from '../stores/EventFedStore.ts';
import { startedGate } from '../stores/startedGate.ts';

/** The icons that extensions contribute. */
export const extensionIconsInfo = writable<IconInfo[]>([]);

new EventFedStore(
  'icons',
  extensionIconsInfo,
  startedGate(),
  ['icon-update', 'extension-stopped', 'extensions-started'],
  ['extensions-already-started'],
  () => window.listIcons(),
).setup();
