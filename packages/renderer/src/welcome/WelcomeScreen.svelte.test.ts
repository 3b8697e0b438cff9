/*
 * Checks the welcome page from the first start to the hand-over to onboarding. The stubbed
 * configuration functions read and write one plain object, `settings`, so a test can preset values
 * and later see what the page has stored. That object and the stores of onboardings and providers
 * are emptied before each test. The cases cover the consent to telemetry, presets by an
 * administrator and the choice of extensions.
 */
import '../testing/fakePage.ts';
import '../page.css';
import type { OnboardingInfo } from '@velkor-desktop/core-api/onboarding';
import { get } from 'svelte/store';
import { beforeEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { onboardingList } from '../extensions/onboardingList.ts';
import { router } from '../navigation/Router.ts';
import { providerInfos } from '../stores/providerInfos.ts';
import { page } from '../testing/fakePage.ts';
import { containerConnectionInfo, providerInfo } from '../testing/providerRecords.ts';
import WelcomeScreen from './WelcomeScreen.svelte';

let settings: Record<string, unknown>;

/**
 * The `extension` has to equal a provider's `extensionId` for the workflow to count as one that
 * brings an engine.
 */
function onboarding(name: string): OnboardingInfo {
  return {
    extension: `acme.${name}`,
    name,
    displayName: name,
    description: 'sets up',
    icon: '',
    title: name,
    removable: true,
    enablement: '',
    steps: [],
  };
}

beforeEach(() => {
  window.dispatchEvent(new Event('extensions-already-started'));
  settings = {};
  onboardingList.set([]);
  providerInfos.set([]);
  page.answer({
    getVelkorDesktopVersion: async () => '1.2.3',
    // A key that was not set gives `undefined`, which means a first start for the version and
    // enabled for telemetry.
    getConfigurationValue: async key => settings[key],
    getConfigurationProperties: async () => ({}),
    updateConfigurationValue: async (key, value) => {
      settings[key] = value;
    },
    telemetryConfigure: async () => {},
    getTelemetryMessages: async () => ({ acceptMessage: 'Help us' }),
    getWelcomeMessages: async () => ({ getStartedMessage: 'Get started', welcomeMessage: 'Welcome to it' }),
  });
});

test('nothing is agreed to before the page is left, and it comes only once', async () => {
  const screen = await render(WelcomeScreen);
  await expect.element(screen.getByText('🎉 Welcome to it v1.2.3 !')).toBeVisible();
  const telemetry = screen.getByRole('checkbox', { name: 'Enable telemetry' });
  await expect.element(telemetry).toBeChecked();
  // The marks of the first run are stored as soon as the page shows. The ticked box is only a
  // proposal: nothing about telemetry is stored yet.
  expect(settings).toEqual({ 'welcome.version': 'initial', 'releaseNotesBanner.show': '1.2.3' });
  expect(window.telemetryConfigure).not.toHaveBeenCalled();

  await screen.getByRole('button', { name: 'Skip' }).click();
  await expect.element(telemetry).not.toBeInTheDocument();
  await expect.poll(() => settings).toMatchObject({ 'telemetry.enabled': true, 'telemetry.check': true });
  // Needs no polling, because `setTelemetry` waits for this call before it writes
  // `telemetry.check`, which has just been seen.
  expect(window.telemetryConfigure).toHaveBeenCalledOnce();

  await screen.unmount();
  const later = await render(WelcomeScreen);
  // Waits until the second screen has asked for the version; before that, the absence of buttons
  // would prove little.
  await expect.poll(() => window.getVelkorDesktopVersion).toHaveBeenCalledTimes(2);
  expect(later.getByRole('button').elements()).toEqual([]);
});

test('who unticks the box sends nothing', async () => {
  const screen = await render(WelcomeScreen);
  await screen.getByRole('checkbox', { name: 'Enable telemetry' }).click();
  await screen.getByRole('button', { name: 'Skip' }).click();
  await expect.poll(() => settings).toMatchObject({ 'telemetry.enabled': false, 'telemetry.check': true });
  expect(window.telemetryConfigure).not.toHaveBeenCalled();
});

// An unlocked `false` shows the box unticked. A locked value shows no box, whichever value it is.
test.each([
  { preset: false, isLocked: false, box: 'unticked' },
  { preset: false, isLocked: true, box: 'none' },
  { preset: true, isLocked: true, box: 'none' },
])('keeps what the administrator has preset for telemetry: $preset, locked: $isLocked', async row => {
  const { preset, isLocked, box } = row;
  const key = 'telemetry.enabled';
  settings[key] = preset;
  const record = { title: '', parentId: '', scope: 'DEFAULT' as const, locked: isLocked };
  page.answer({ getConfigurationProperties: async () => ({ [key]: record }) });
  const screen = await render(WelcomeScreen);
  const skip = screen.getByRole('button', { name: 'Skip' });
  await expect.element(skip).toBeVisible();
  const boxes = screen.getByRole('checkbox', { name: 'Enable telemetry' });
  if (box === 'none') expect(boxes.elements()).toEqual([]);
  else await expect.element(boxes).not.toBeChecked();
  await skip.click();
  await expect.element(skip).not.toBeInTheDocument();
  expect(settings[key]).toBe(preset);
  // Leaving the page with a preset `true` still configures telemetry once, even though the user
  // was not asked.
  expect(window.telemetryConfigure).toHaveBeenCalledTimes(preset ? 1 : 0);
});

test('leads through the set-up of the chosen extensions, engines first', async () => {
  // Marks the telemetry question as answered, so the checkboxes on the page are the cards alone.
  settings['telemetry.check'] = true;
  onboardingList.set(['one', 'two', 'engine'].map(onboarding));
  providerInfos.set([
    providerInfo({ extensionId: 'acme.engine', containerConnections: [containerConnectionInfo()] }),
  ]);
  const screen = await render(WelcomeScreen);
  const cards = screen.getByRole('checkbox');
  // `engine` was given last but moves to the front, as its provider has a connection. The sort is
  // stable, so `one` stays before `two`.
  await expect
    .poll(() => cards.elements().map(({ ariaLabel }) => ariaLabel))
    .toEqual(['engine: sets up', 'one: sets up', 'two: sets up']);
  const card = screen.getByRole('checkbox', { name: 'one: sets up' });
  card.element().focus();
  // Cards start out selected, so the space key deselects this one.
  await userEvent.keyboard(' ');
  await expect.element(card).not.toBeChecked();
  await screen.getByRole('button', { name: 'Start onboarding' }).click();
  // Without `one`, the ids of the other two remain, in the order of the cards.
  expect(get(router)).toMatchObject({ path: '/global-onboarding', query: { ids: 'acme.engine,acme.two' } });
  // The array makes the text a single key; in a plain string the dot would mean a nested property.
  expect(settings).not.toHaveProperty(['telemetry.enabled']);
});
