/*
 * Checks the two ways in which the feature ids arrive: by announcement and by the load at
 * `system-ready`. The fake page is imported first because registeredFeatures.ts uses window.events
 * as soon as it is loaded.
 */
import '../testing/fakePage.ts';
import { get } from 'svelte/store';
import { expect, test } from 'vitest';
import { page } from '../testing/fakePage.ts';
import { registeredFeatures } from './registeredFeatures.ts';

test('holds what is announced, and at the start what was announced before', async () => {
  page.send('feature-registry:features-updated', ['a', 'b']);
  expect(get(registeredFeatures)).toEqual(['a', 'b']);
  // An announcement replaces the list instead of adding to it.
  page.send('feature-registry:features-updated', []);
  expect(get(registeredFeatures)).toEqual([]);

  page.answer({ getRegisteredFeatures: async () => ['a'] });
  window.dispatchEvent(new Event('system-ready'));
  await expect.poll(() => get(registeredFeatures)).toEqual(['a']);
});
