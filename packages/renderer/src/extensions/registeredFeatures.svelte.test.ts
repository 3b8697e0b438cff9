/*
 * Checks that feature lists from the main process become single change events, and that the store
 * follows both the messages and the first load.
 */
import '../testing/fakePage.ts';
import { get } from 'svelte/store';
import { expect, test } from 'vitest';
import { page } from '../testing/fakePage.ts';
import { FeatureChangeEvent } from './FeatureChangeEvent.ts';
import { featureEvents, registeredFeatures } from './registeredFeatures.ts';

test('tells of each feature that comes or goes, once, whoever else declares it', async () => {
  const heard: string[] = [];
  for (const feature of ['a', 'b', 'c']) {
    featureEvents.addEventListener(feature, event => {
      if (event instanceof FeatureChangeEvent) heard.push(`${event.type} ${event.detail}`);
    });
  }
  const announce = (...features: string[]): string[] => {
    page.send('feature-registry:features-updated', features);
    expect(get(registeredFeatures)).toEqual(features);
    // Empties the log as it returns it, so the next announcement shows just its own events.
    return heard.splice(0);
  };
  // The repeated `a` is told once, though the store keeps the list as it came.
  expect(announce('a', 'b', 'a')).toEqual(['a true', 'b true']);
  expect(announce('b', 'a')).toEqual([]);
  // Arrivals are told before departures.
  expect(announce('c', 'b')).toEqual(['c true', 'a false']);
  expect(announce()).toEqual(['c false', 'b false']);

  page.answer({ getRegisteredFeatures: async () => ['a'] });
  window.dispatchEvent(new Event('system-ready'));
  await expect.poll(() => get(registeredFeatures)).toEqual(['a']);
});
