/*
 * Feeds the store of onboardings from `window.listOnboarding`, with extensions starting or
 * stopping as the events that concern it.
 */
import type { OnboardingInfo } from '@velkor-desktop/core-api/onboarding';
import { writable } from 'svelte/store';
import { EventFedStore } from '../stores/EventFedStore.ts';

/** How extensions lead through their set-up. */
export const onboardingList = writable<OnboardingInfo[]>([]);

new EventFedStore({
  name: 'onboarding',
  store: onboardingList,
  events: ['extension-stopped', 'extension-started', 'extensions-started'],
  load: () => window.listOnboarding(),
}).setup();
