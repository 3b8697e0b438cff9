/*
 * Checks that the screen for a new connection sends the router to the resources when the store
 * lacks the provider asked for: only the one with internal id 1 is there, and the form is opened
 * for 0.
 */
import '../../testing/fakePage.ts';
import { get } from 'svelte/store';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { router } from '../../navigation/Router.ts';
import { providerInfos } from '../../stores/providerInfos.ts';
import { providerInfo } from '../../testing/providerRecords.ts';
import ConnectionCreateScreen from './ConnectionCreateScreen.svelte';

test('a form whose provider has gone leads to the resources', async () => {
  window.dispatchEvent(new Event('extensions-already-started'));
  providerInfos.set([providerInfo({ internalId: '1' })]);
  router.goto('/preferences/resources/provider/0');
  await render(ConnectionCreateScreen, { providerInternalId: '0', properties: [] });
  expect(get(router).path).toBe('/preferences/resources');
});
