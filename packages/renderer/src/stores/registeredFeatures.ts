import { writable } from 'svelte/store';
import { EventFedStore } from './EventFedStore.ts';

/** The ids of what running extensions declare to provide. */
export const registeredFeatures = writable<string[]>([]);

window.events.receive('feature-registry:features-updated', features => registeredFeatures.set(features));

// What was announced before the page has loaded.
new EventFedStore(
  'features',
  registeredFeatures,
  () => true,
  [],
  ['system-ready'],
  () => window.getRegisteredFeatures(),
).setup();
