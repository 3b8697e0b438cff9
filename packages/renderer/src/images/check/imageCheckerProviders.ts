import type { ImageCheckerInfo } from '@velkor-desktop/core-api/image-checks';
import { writable } from 'svelte/store';
import { EventFedStore } from '../../stores/EventFedStore.ts';
import { startedGate } from '../../stores/startedGate.ts';

/** The image checkers that extensions offer. */
export const imageCheckerProviders = writable<ImageCheckerInfo[]>([]);

new EventFedStore(
  'image checker providers',
  imageCheckerProviders,
  startedGate(),
  ['image-checker-provider-update', 'image-checker-provider-remove'],
  ['extensions-already-started'],
  () => window.getImageCheckerProviders(),
).setup();
