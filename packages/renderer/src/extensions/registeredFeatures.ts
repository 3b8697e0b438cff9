import { writable } from 'svelte/store';
import { EventFedStore } from '../stores/EventFedStore.ts';
import { FeatureChangeEvent } from './FeatureChangeEvent.ts';

/** The ids of what running extensions declare to provide. */
export const registeredFeatures = writable<string[]>([]);

/** Dispatches a `FeatureChangeEvent` for each feature that comes or goes. */
export const featureEvents = new EventTarget();

let known: ReadonlySet<string> = new Set();

window.events.receive('feature-registry:features-updated', features => {
  registeredFeatures.set(features);
  const before = known;
  known = new Set(features);
  for (const id of known) if (!before.has(id)) featureEvents.dispatchEvent(new FeatureChangeEvent(id, true));
  for (const id of before) if (!known.has(id)) featureEvents.dispatchEvent(new FeatureChangeEvent(id, false));
});

// What was announced before the page has loaded.
new EventFedStore({
  name: 'features',
  store: registeredFeatures,
  after: 'system-ready',
  load: () => window.getRegisteredFeatures(),
}).setup();
