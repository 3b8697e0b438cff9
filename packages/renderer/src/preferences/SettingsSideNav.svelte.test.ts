/*
 * Renders the navigation of the settings and compares its links with what the stores and the
 * configuration hold. Tests change the stores while the component is mounted and poll the link
 * titles until they follow. Both stores and the configuration answer outlive a test, so they are
 * reset before the next one. The last cases measure the width for short and long titles in wide
 * and narrow windows.
 */
import '../testing/fakePage.ts';
import '../page.css';
import type { IConfigurationPropertyRecordedSchema } from '@velkor-desktop/core-api/configuration';
import { beforeEach, expect, test } from 'vitest';
import { page as browser } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { registeredFeatures } from '../extensions/registeredFeatures.ts';
import { followLink } from '../navigation/followLink.ts';
import { configurationProperties } from '../stores/configurationProperties.ts';
import { page } from '../testing/fakePage.ts';
import SettingsSideNav from './SettingsSideNav.svelte';

type Setting = IConfigurationPropertyRecordedSchema;

const setting = (parentId: string, title: string, more: Partial<Setting> = {}): Setting => ({
  parentId,
  title,
  scope: 'DEFAULT',
  ...more,
});
const at = (url: string) => ({ meta: { url, path: '', params: {}, query: {}, breadcrumbs: [] } });

async function show(url = '/preferences/resources') {
  const screen = await render(SettingsSideNav, at(url));
  const titles = (): string[] =>
    screen
      .getByRole('link')
      .elements()
      .map(link => link.getAttribute('title') ?? '');
  return { screen, titles };
}

let dockerCompatibility: unknown;

window.addEventListener('click', followLink);

beforeEach(() => {
  dockerCompatibility = undefined;
  // Gives the same answer whatever key is asked for.
  page.answer({ getConfigurationValue: async () => dockerCompatibility });
  configurationProperties.set([]);
  registeredFeatures.set([]);
});

test('some pages have an entry only while there is something on them', async () => {
  const { titles } = await show();
  const always = ['Resources', 'Proxy', 'Registries', 'Authentication', 'CLI Tools'];
  expect(titles()).toEqual([...always, 'Kubernetes', 'Troubleshooting']);

  // Here a registered feature takes an entry away: Kubernetes is listed only without it.
  registeredFeatures.set(['kubernetes-contexts-manager']);
  await expect.poll(titles).toEqual([...always, 'Troubleshooting']);

  // A plain variable tells nobody that it has changed, so it is set before the store, whose update
  // is the signal.
  dockerCompatibility = true;
  // Even hidden and of another scope, an experimental setting is enough for the Experimental
  // entry.
  configurationProperties.set([setting('a', 'A', { scope: 'Onboarding', hidden: true, experimental: {} })]);
  await expect
    .poll(titles)
    .toEqual([...always.toSpliced(2, 0, 'Docker Compatibility'), 'Experimental', 'Troubleshooting']);

  dockerCompatibility = false;
  configurationProperties.set([]);
  await expect.poll(titles).toEqual([...always, 'Troubleshooting']);
});

test('lists the groups of settings under their section', async () => {
  // Console and Empty fail their condition, Navigation Bar is hidden and Machine has another
  // scope, so of the groups in preferences just Appearance and Terminal remain, sorted by title.
  configurationProperties.set([
    setting('preferences.terminal', 'Terminal'),
    setting('preferences.navBar', 'Navigation Bar', { hidden: true }),
    setting('other', 'Other'),
    setting('preferences.appearance', 'Appearance'),
    setting('preferences.terminal', 'Console', { when: 'never' }),
    setting('preferences.empty', 'Empty', { when: 'never' }),
    setting('machine', 'Machine', { scope: 'ContainerConnection' }),
  ]);
  const { screen, titles } = await show();
  expect(titles().slice(-3)).toEqual(['preferences', 'other', 'Troubleshooting']);

  await screen.getByRole('link', { name: 'preferences' }).click();
  expect(titles().slice(-5)).toEqual(['preferences', 'Appearance', 'Terminal', 'other', 'Troubleshooting']);
  const group = screen.getByRole('link', { name: 'Appearance' });
  await expect.element(group).toHaveAttribute('href', '/preferences/default/preferences.appearance');

  // The same records in a new array must not close the section again.
  configurationProperties.update(records => [...records]);
  await expect.element(group).toBeVisible();
});

test('marks the page that is shown', async () => {
  // The query must not keep the entry from being recognised.
  const { screen } = await show('/preferences/proxies?from=search');
  const marked = (): (string | null)[] =>
    screen
      .getByRole('link')
      .elements()
      .filter(({ ariaCurrent }) => ariaCurrent === 'page')
      .map(({ textContent }) => textContent.trim());
  expect(marked()).toEqual(['Proxy']);
});

// The width follows the title between 224 and what the window leaves: 1200 - 160 - 384 = 656. At
// 640 pixels that would be 96, so the lower bound of 224 wins.
test.each([
  [1200, 'Short', 224],
  [1200, 'x'.repeat(200), 1200 - 160 - 384],
  [640, 'x'.repeat(200), 224],
])('in a window of %i pixels the title %s makes it %i wide', async (windowWidth, title, width) => {
  await browser.viewport(windowWidth, 600);
  document.documentElement.style.setProperty('--spacing-leftnavbar', '160px');
  configurationProperties.set([setting('preferences.long', title)]);
  const { screen } = await show();
  await screen.getByRole('link', { name: 'preferences' }).click();
  await expect.element(screen.getByRole('link', { name: title })).toBeVisible();
  expect(screen.getByRole('navigation').element().getBoundingClientRect().width).toBe(width);
});
