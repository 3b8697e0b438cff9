import type { OnboardingInfo } from '@velkor-desktop/core-api/onboarding';
import { writable } from 'svelte/store';
import { EventFedStore } from '../stores/EventFedStore.ts';
import { startedGate } from '../stores/startedGate.ts';

/** How extensions lead through their set-up. */
export const onboardingList = writable<OnboardingInfo[]>([]);

new EventFedStore(
  'onboarding',
  onboardingList,
  startedGate(),
  ['extension-stopped', 'extension-started', 'extensions-started'],
  ['extensions-already-started'],
  () => window.listOnboarding(),
).setup();
