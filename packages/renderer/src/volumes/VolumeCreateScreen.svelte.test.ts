/*
 * Creates a volume through the screen and then gives its "Done" button a key press, the second
 * half of a double click and a single click, with no wait between them. The path of the router
 * tells which of them has left the screen.
 */
import '../testing/fakePage.ts';
import { stopClock } from '@velkor-desktop/testing/stopClock';
import { get } from 'svelte/store';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { router } from '../navigation/Router.ts';
import { providerInfos } from '../stores/providerInfos.ts';
import { page } from '../testing/fakePage.ts';
import { containerConnectionInfo, providerInfo } from '../testing/providerRecords.ts';
import VolumeCreateScreen from './VolumeCreateScreen.svelte';

test('"Done" takes a click at once, but neither a key too many nor the rest of a double click', async () => {
  providerInfos.set([providerInfo({ containerConnections: [containerConnectionInfo({ name: 'main' })] })]);
  page.answer({
    createVolume: async () => ({ Name: 'data', Driver: 'local', Mountpoint: '', Scope: 'local' }),
    telemetryPage: async () => {},
  });
  // The screen is rendered directly, so the path is set by hand, for the checks to see whether it
  // changes.
  router.goto('/volumes/create');
  const screen = await render(VolumeCreateScreen, { volumeName: 'data' });
  stopClock();
  await screen.getByRole('button', { name: 'Create' }).click();
  const done = screen.getByRole('button', { name: 'Done' });
  // The focus comes here by itself, so one more press of Enter meant for "Create" would land on
  // this button.
  await expect.element(done).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  // `detail` counts the clicks in a row: 2 is the rest of a double click, 1 a click of its own.
  done.element().dispatchEvent(new MouseEvent('click', { bubbles: true, detail: 2 }));
  expect(get(router).path).toBe('/volumes/create');
  done.element().dispatchEvent(new MouseEvent('click', { bubbles: true, detail: 1 }));
  expect(get(router).path).toBe('/volumes');
});
