/*
 * Renders the components of the resources settings in a browser and checks what they show, which
 * calls reach window and where the router ends up. A test that depends on functions of window
 * first gives their answers to the fake page, and can then ask those functions how they were
 * called. Records come from providerInfo and containerConnectionInfo, which fill in what a test
 * leaves out. The router and the providerInfos store outlive a single test, so a test brings about
 * the state it looks at.
 */
import '../../testing/fakePage.ts';
import '../../page.css';
import { ContextValues } from '@velkor-desktop/core-api/context-values';
import type { ProviderInfo } from '@velkor-desktop/core-api/provider-info';
import { createRawSnippet, flushSync } from 'svelte';
import { get } from 'svelte/store';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { router } from '../../navigation/Router.ts';
import { providerInfos } from '../../stores/providerInfos.ts';
import { page } from '../../testing/fakePage.ts';
import { containerConnectionInfo, providerInfo } from '../../testing/providerRecords.ts';
import PreflightChecksFailedDialog from './PreflightChecksFailedDialog.svelte';
import ProviderCard from './ProviderCard.svelte';
import ProviderSetupActions from './ProviderSetupActions.svelte';
import ResourcesSettingsScreen from './ResourcesSettingsScreen.svelte';
import SocketUrlLine from './SocketUrlLine.svelte';

/**
 * Renders the actions for a provider that differs from the default record just in the given
 * fields. The names are read once, right after rendering, so they don't follow later changes.
 */
async function showActions(provider: Partial<ProviderInfo>, isOnboardingEnabled = false) {
  const onCreateNew = vi.fn();
  const command = { command: 'acme.run', title: 'Acme', when: 'providerId == docker' };
  // The two contributions differ in title and condition: the first holds for the default provider,
  // whose id is docker, the second for another one.
  const screen = await render(ProviderSetupActions, {
    provider: providerInfo(provider),
    contributions: [command, { ...command, title: 'Other', when: 'providerId == other' }],
    globalContext: new ContextValues(),
    isOnboardingEnabled: () => isOnboardingEnabled,
    hasAnyConfiguration: () => true,
    providerInstallationInProgress: false,
    onCreateNew,
    onUpdatePreflightChecks: () => {},
  });
  // The labels come in document order, so a comparison with a list checks the order of the buttons
  // too.
  const names = screen
    .getByRole('button')
    .elements()
    .map(button => button.getAttribute('aria-label'));
  return { screen, names, onCreateNew };
}

test('offers what can be done with a provider', async () => {
  page.answer({ executeCommand: async () => {} });
  const { screen, names, onCreateNew } = await showActions({
    vmProviderConnectionCreation: true,
    vmProviderConnectionCreationDisplayName: 'Machine',
  });
  // Other is missing because its condition names another provider. Machine is the display name of
  // the vm connection; without one, the provider's own name stands there, as in Create new Docker
  // below.
  expect(names).toEqual(['Create new Machine', 'Set up Docker', 'Acme']);
  await screen.getByRole('button', { name: 'Create new Machine' }).click();
  expect(onCreateNew).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ id: 'docker' }), 'Machine');
  await screen.getByRole('button', { name: 'Acme' }).click();
  // The arguments are compared by value, so a record built anew with the same fields matches the
  // one that was rendered.
  expect(window.executeCommand).toHaveBeenCalledWith(
    'acme.run',
    providerInfo({
      vmProviderConnectionCreation: true,
      vmProviderConnectionCreationDisplayName: 'Machine',
    }),
  );
  await screen.getByRole('button', { name: 'Set up Docker' }).click();
  // With onboarding disabled the button leads to the extension's preferences; the next test
  // enables it and ends at the onboarding page instead.
  expect(get(router).path).toBe('/preferences/default/preferences.velkor-desktop.docker');
});

test('a provider that is not set up yet offers only that', async () => {
  const { screen, names } = await showActions({ status: 'unknown' }, true);
  expect(names).toEqual(['Set up Docker']);
  await screen.getByRole('button', { name: 'Set up Docker' }).click();
  expect(get(router).path).toBe('/preferences/onboarding/velkor-desktop.docker');
});

test('warnings say why nothing can be created', async () => {
  // The first warning has details and is shown by them, the second has just a name and is shown by
  // that, which gives "No space. No memory".
  const warnings = [{ name: 'a', details: 'No space' }, { name: 'No memory' }];
  const { screen } = await showActions({ warnings });
  await expect.element(screen.getByRole('button', { name: 'Create new Docker' })).toBeDisabled();
  // Forced, the hover skips the check that the text itself would receive the pointer, which need
  // not hold inside a disabled button.
  await screen.getByText('Create new...').hover({ force: true });
  await expect.element(screen.getByText('No space. No memory')).toBeVisible();
});

test('shows both connections that an extension gave the same name', async () => {
  page.answer({ getOsPlatform: async () => 'linux' });
  // Both records are the same down to the name. Svelte throws on duplicate keys in a keyed each
  // block, so the name alone can't be the key of a connection.
  const screen = await render(ProviderCard, {
    provider: providerInfo({ containerConnections: [containerConnectionInfo(), containerConnectionInfo()] }),
    properties: [],
    actions: createRawSnippet(() => ({ render: () => '<span></span>' })),
  });
  await expect.poll(() => screen.getByText('Default', { exact: true }).elements()).toHaveLength(2);
});

test('a click on a machine does not stop another that has just moved there', async () => {
  page.answer({
    getOsPlatform: async () => 'linux',
    getContributedMenus: async () => [],
    stopProviderConnectionLifecycle: async () => {},
  });
  // Replaces the whole store, so a machine that isn't named in the call is gone.
  const show = (...machines: string[]): void => {
    const containerConnections = machines.map(name =>
      containerConnectionInfo({ name, displayName: name, canStop: true, lifecycleMethods: ['stop'] }),
    );
    providerInfos.set([providerInfo({ containerConnections })]);
  };
  show('box', 'dev');
  const screen = await render(ResourcesSettingsScreen);
  // The locator is resolved anew at each use: it means the button of box at first, and that of dev
  // once box is gone.
  const stop = screen.getByRole('button', { name: 'Stop' }).first();
  await expect.element(stop).toBeVisible();
  show('dev');
  // Brings the change into the DOM at once. Nothing is awaited from here to the click, so that it
  // arrives right after dev has moved up.
  flushSync();
  expect(screen.getByText('box').elements()).toEqual([]);
  // A detail of 1 marks a click of the pointer; one made by the keyboard has 0.
  stop.element().dispatchEvent(new MouseEvent('click', { bubbles: true, detail: 1 }));
  expect(window.stopProviderConnectionLifecycle).not.toHaveBeenCalled();
  await stop.click();
  // Exactly one call shows that the early click was dropped for good, not just delayed, and that
  // the later one counts.
  await expect.poll(() => window.stopProviderConnectionLifecycle).toHaveBeenCalledOnce();
});

test('the details of each connection are told apart, also while their button has the focus', async () => {
  page.answer({ getOsPlatform: async () => 'linux' });
  const names = ['First', 'Second'];
  const screen = await render(ProviderCard, {
    provider: providerInfo({
      containerConnections: names.map(name => containerConnectionInfo({ name, displayName: name })),
    }),
    properties: [],
    actions: createRawSnippet(() => ({ render: () => '<span></span>' })),
  });
  for (const [index, name] of names.entries()) {
    // Both buttons have the same accessible name, so they are picked by position and told apart by
    // their description.
    const button = screen.getByRole('button', { name: 'Docker details' }).nth(index);
    button.element().focus();
    // Waiting for the tooltip makes sure that the description is read while it is open, when it
    // must still be the connection's name.
    await expect.element(screen.getByRole('tooltip')).toHaveTextContent('Docker details');
    await expect.element(button).toHaveAccessibleDescription(name);
  }
});

test('missing requirements are listed, with the way to try again', async () => {
  const [closeCallback, doCreateNew] = [vi.fn(), vi.fn()];
  const provider = providerInfo();
  const screen = await render(PreflightChecksFailedDialog, {
    providerToBeInstalled: { provider, displayName: 'Machine' },
    preflightChecks: [{ name: 'Memory', successful: false }],
    closeCallback,
    doCreateNew,
  });
  await expect.element(screen.getByText('Memory')).toBeVisible();
  await screen.getByRole('button', { name: 'Retry' }).click();
  expect(doCreateNew).toHaveBeenCalledExactlyOnceWith(provider, 'Machine');
  await screen.getByRole('button', { name: 'Cancel' }).click();
  // One call after both clicks means that Retry didn't close the dialog by this callback itself.
  expect(closeCallback).toHaveBeenCalledOnce();
});

test.each([
  ['win32', '\\\\.\\pipe\\docker', 'npipe:////./pipe/docker'],
  ['linux', '/run/back\\slash.sock', 'unix:///run/back\\slash.sock'],
])("on %s a socket's address is %s", async (platform, path, url) => {
  page.answer({ getOsPlatform: async () => platform });
  const screen = await render(SocketUrlLine, { path });
  await expect.element(screen.getByText(url)).toBeVisible();
});
