/*
 * Checks which settings screen an address below "/preferences" leads to and with what props. The
 * settings routes are mounted in the same frame as the main ones, and a probe writes the chosen
 * screen as text. The one recorded property is what the screens receive from the store.
 */
import '../testing/fakePage.ts';
import type { IConfigurationPropertyRecordedSchema } from '@velkor-desktop/core-api/configuration';
import { beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { router } from '../navigation/Router.ts';
import { configurationProperties } from '../stores/configurationProperties.ts';
import { page } from '../testing/fakePage.ts';
import RouteTableFrame from '../testing/RouteTableFrame.svelte';
import SettingsRouteTable from './SettingsRouteTable.svelte';

vi.mock('../navigation/LazyScreen.svelte', () => import('../testing/ScreenProbe.svelte'));

/**
 * Its scope is a list on purpose: "DEFAULT" among others is enough for the property to count as a
 * preference.
 */
const record: IConfigurationPropertyRecordedSchema = {
  title: 'Sample',
  parentId: 'preferences.sample',
  scope: ['Onboarding', 'DEFAULT'],
};
/**
 * The probe writes props as JSON, so the expected text needs the property in the same form, with
 * its keys in the same order.
 */
const properties = JSON.stringify([record]);

beforeEach(() => {
  page.answer({ telemetryPage: async () => {} });
  configurationProperties.set([record]);
});

// Addresses are given without their "/preferences". The task at the end of
// "/resources/provider-task/3/7" becomes the number 7, while the provider's id stays the text "3".
// Names only lose their percent signs: "YQ%3D%3D" arrives as "YQ==" and is not decoded any
// further.
test.each([
  ['', `SettingsSectionScreen {"key":"preferences","properties":${properties}}`],
  ['/default/preferences.a', `SettingsSectionScreen {"key":"preferences.a","properties":${properties}}`],
  ['/resources?focus=a%20b', 'ResourcesSettingsScreen {"focus":"a b"}'],
  [
    '/resources/provider-task/3/7',
    `ConnectionCreateScreen {"providerInternalId":"3","properties":${properties},"taskId":7}`,
  ],
  ['/registries', 'RegistrySettingsScreen'],
  ['/onboarding/acme.tool', 'OnboardingScreen {"extensionIds":["acme.tool"]}'],
  [
    '/container-connection/view/3/YQ%3D%3D/Yg==/logs',
    `ContainerConnectionScreen {"providerInternalId":"3","name":"YQ==","connection":"Yg==","properties":${properties}}`,
  ],
  ['/vm-connection/3/a%2Fb', 'VmConnectionScreen {"providerInternalId":"3","connectionName":"a/b"}'],
  ['/none', ''],
])('/preferences%s shows %s', async (url, shown) => {
  router.goto(`/preferences${url}`);
  const screen = await render(RouteTableFrame, { path: '/preferences/*', Routes: SettingsRouteTable });
  await expect.poll(() => screen.container.textContent?.trim()).toBe(shown);
});

test('the preferences appear with the first setting that belongs to them', async () => {
  // With "Onboarding" as its only scope the property is not a preference, so there is nothing to
  // show yet.
  configurationProperties.set([{ ...record, scope: 'Onboarding' }]);
  router.goto('/preferences');
  const screen = await render(RouteTableFrame, { path: '/preferences/*', Routes: SettingsRouteTable });
  await expect.element(screen.getByText('empty')).toBeVisible();
  // The address stays the same; the change of the store alone must bring the section up.
  configurationProperties.set([record]);
  await expect.poll(() => screen.container.textContent).toContain('SettingsSectionScreen');
});
