/*
 * Renders the two dashboard sections in a browser page and checks which cards they show and what
 * their buttons do. The tests fill the stores directly, give the replies to the window calls
 * through `page.answer`, and then read headings and recorded calls. The fake page is imported
 * first, so that its module runs before those of the stores, which set themselves up on import.
 */
import '../../testing/fakePage.ts';
import '../../page.css';
import type { ExploreFeature } from '@velkor-desktop/core-api/explore-feature';
import type { ExtensionBanner } from '@velkor-desktop/core-api/extension-recommendation';
import { get } from 'svelte/store';
import { beforeEach, expect, test } from 'vitest';
import { page as browserPage } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { router } from '../../navigation/Router.ts';
import { providerInfos } from '../../stores/providerInfos.ts';
import { page } from '../../testing/fakePage.ts';
import { providerInfo } from '../../testing/providerRecords.ts';
import ExploreFeaturesSection from './ExploreFeaturesSection.svelte';
import ExtensionBannersSection from './ExtensionBannersSection.svelte';
import { exploreFeaturesInfo } from './exploreFeaturesInfo.ts';
import { extensionBannerInfos } from './extensionBannerInfos.ts';

/**
 * `fields` is spread last, so a test names only what differs from a card that has no condition and
 * is to be shown.
 */
const feature = (id: string, fields: Partial<ExploreFeature> = {}): ExploreFeature => ({
  id,
  title: `About ${id}`,
  description: '',
  buttonIcon: 'fas fa-gears',
  buttonTitle: `Open ${id}`,
  buttonLink: `/${id}`,
  tutorialLink: '',
  learnMore: '',
  when: '',
  show: true,
  ...fields,
});

// Wide enough for two cards.
beforeEach(() => browserPage.viewport(1000, 800));

test('points to features that are of use now, until their cards are closed', async () => {
  page.answer({
    getConfigurationValue: async () => true,
    closeFeatureCard: async () => {},
    telemetryTrack: async () => {},
  });
  // Two cards without a condition, one that waits for an engine, and one that `show: false` keeps
  // out throughout.
  exploreFeaturesInfo.set([
    feature('containers'),
    feature('volumes'),
    feature('pods', { when: 'engines > 0' }),
    feature('images', { show: false }),
  ]);
  const screen = await render(ExploreFeaturesSection);
  // A function, so that each poll reads the headings anew.
  const titles = () =>
    screen
      .getByRole('heading')
      .all()
      .map(title => title.element().textContent);
  await expect.poll(titles).toEqual(['About containers', 'About volumes']);
  // With the value 1, `engines > 0` holds, and the third card appears although the store isn't set
  // again.
  page.send('context-value-updated', { key: 'engines', value: 1 });
  await expect.poll(titles).toEqual(['About containers', 'About volumes', 'About pods']);
  await screen.getByRole('button', { name: 'Open containers' }).click();
  expect(get(router).url).toBe('/containers');
  for (const id of ['containers', 'volumes', 'pods']) {
    await screen
      .getByRole('region', { name: `About ${id}` })
      .getByRole('button', { name: 'Close' })
      .click();
    // Waits for the call with this id before the next card is closed. After the third, the
    // section's heading must go too.
    await expect.poll(() => window.closeFeatureCard).toHaveBeenLastCalledWith(id);
  }
  await expect.element(screen.getByText('Explore Features')).not.toBeInTheDocument();
});

test('recommends an extension for the providers that are there, unless the user wants none', async () => {
  const featured = { id: 'acme.one', displayName: 'One', description: '', icon: '', categories: [] };
  const banner = (extensionId: string, when: string): ExtensionBanner => ({
    extensionId,
    title: `Try ${extensionId}`,
    description: '',
    icon: '',
    thumbnail: '',
    when,
    featured: { ...featured, installed: false, builtin: false, fetchable: false },
  });
  // The condition of the first banner holds for this provider, that of the second doesn't.
  providerInfos.set([providerInfo({ status: 'started' })]);
  extensionBannerInfos.set([
    banner('one', 'provider.docker.status == started'),
    banner('two', 'provider.velkor.status == started'),
  ]);
  page.answer({
    showMessageBox: async () => ({ response: 'Keep' }),
    updateConfigurationValue: async () => {},
    telemetryTrack: async () => {},
  });
  const screen = await render(ExtensionBannersSection);
  await expect.element(screen.getByText('Try one')).toBeVisible();
  await expect.element(screen.getByText('Try two')).not.toBeInTheDocument();
  await expect.element(screen.getByText('N/A')).toBeVisible();
  const event = 'hideRecommendationExtensionBanner';
  await screen.getByRole('button', { name: 'Close' }).click();
  await expect.poll(() => window.telemetryTrack).toHaveBeenLastCalledWith(event, { choice: 'keep' });
  // Checked after the telemetry has come, since before it the answer 'Keep' might not have been
  // handled yet.
  expect(window.updateConfigurationValue).not.toHaveBeenCalled();
  // 'Keep' has left the banner in place, so its button can be used again, now with the answer that
  // writes the setting.
  page.answer({ showMessageBox: async () => ({ response: 'Hide' }) });
  await screen.getByRole('button', { name: 'Close' }).click();
  await expect.poll(() => window.telemetryTrack).toHaveBeenLastCalledWith(event, { choice: 'hide' });
  expect(window.updateConfigurationValue).toHaveBeenCalledWith(
    'extensions.ignoreBannerRecommendations',
    true,
    'DEFAULT',
  );
});
