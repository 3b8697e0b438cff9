/*
 * Checks the provider cards: their order, the installation with its preflight checks, and the way
 * from initialization to start. The tests play the part of the main process: they set the
 * provider's status in the store and decide what the window calls answer and when. The card shown
 * depends on both, so the order of these steps is part of each test.
 */
import '../../testing/fakePage.ts';
import '../../page.css';
import type { PreflightCheckReporter } from '@velkor-desktop/core-api/preflight-check';
import type { ProviderInfo } from '@velkor-desktop/core-api/provider-info';
import { beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { providerInfos } from '../../stores/providerInfos.ts';
import { page } from '../../testing/fakePage.ts';
import { providerInfo } from '../../testing/providerRecords.ts';
import ProvidersSection from './ProvidersSection.svelte';

/**
 * Replaces the whole list by one provider, so a later call plays the next state of it.
 */
const show = (fields: Partial<ProviderInfo>): void => providerInfos.set([providerInfo(fields)]);

beforeEach(() => providerInfos.set([]));

test('lists the providers by what can be done with them', async () => {
  // Out of order on purpose of the check: five of them must come out sorted, while 'error' and
  // 'stopping' get no card.
  const statuses = [
    'stopped',
    'error',
    'not-installed',
    'configured',
    'started',
    'stopping',
    'installed',
  ] as const;
  providerInfos.set(
    statuses.map((status, id) => providerInfo({ internalId: String(id), name: status, status })),
  );
  const screen = await render(ProvidersSection);
  const cards = screen.getByRole('region', { name: / Provider$/ }).all();
  expect(cards.map(card => card.element().getAttribute('aria-label'))).toEqual(
    ['started', 'installed', 'configured', 'not-installed', 'stopped'].map(name => `${name} Provider`),
  );
});

test('installs after warnings only when asked again, and not at all after a failed check', async () => {
  // The check below reads this variable at each run, so a later assignment changes its outcome.
  let memory: { successful: boolean; severity?: 'warning' } = { successful: false, severity: 'warning' };
  const runInstallPreflightChecks = async (_id: string, { startCheck, endCheck }: PreflightCheckReporter) => {
    startCheck({ name: 'Memory' });
    endCheck({ name: 'Memory', description: '2 GB are few', ...memory });
    // A warning lets the installation go on, a failure without that severity doesn't.
    return memory.severity === 'warning';
  };
  page.answer({ runInstallPreflightChecks, installProvider: async () => {} });
  show({ status: 'not-installed', installationSupport: true });
  const screen = await render(ProvidersSection);
  await screen.getByRole('button', { name: 'Install' }).click();
  await expect.element(screen.getByText('2 GB are few')).toBeVisible();
  // The warning is on show, and the installation waits for a second consent.
  expect(window.installProvider).not.toHaveBeenCalled();
  // The second click of two quick ones isn't an answer to what nobody has read yet.
  const pressUntilCalled = async (
    name: string,
    called: (...args: never[]) => unknown,
    times: number,
  ): Promise<void> => {
    const button = screen.getByRole('button', { name });
    // Clicks and counts in one step. The event is dispatched directly, since the click of a
    // locator would wait and not be quick enough.
    const countCalls = (): number => {
      button.element().dispatchEvent(new MouseEvent('click', { bubbles: true }));
      return vi.mocked(called).mock.calls.length;
    };
    // The first click must do nothing. With `times` 2 the count still stands at 1 here, and the
    // poll goes on clicking until it is 2.
    expect(countCalls()).toBe(times - 1);
    await expect.poll(countCalls).toBe(times);
  };
  await pressUntilCalled('Proceed with installation', window.installProvider, 1);
  await expect.element(screen.getByText('2 GB are few')).not.toBeInTheDocument();
  expect(window.installProvider).toHaveBeenCalledOnce();
  // To proceed doesn't run the checks again.
  expect(window.runInstallPreflightChecks).toHaveBeenCalledOnce();

  // Without the severity the same check is a failure: the button is disabled and the count of
  // installations stays at 1.
  memory = { successful: false };
  await pressUntilCalled('Install', window.runInstallPreflightChecks, 2);
  await expect.element(screen.getByRole('button', { name: 'Install' })).toBeDisabled();
  expect(window.installProvider).toHaveBeenCalledOnce();
});

test('initializes a provider and starts it, and lets the user try again what failed', async () => {
  // Both calls stay open until the test settles them, so that the states in between can be seen.
  const initialization = Promise.withResolvers<void>();
  const start = Promise.withResolvers<void>();
  page.answer({
    initializeProvider: () => initialization.promise,
    startProvider: () => start.promise,
    getConfigurationValue: async () => undefined,
  });
  const installed = { status: 'installed', containerProviderConnectionInitialization: true } as const;
  show(installed);
  const screen = await render(ProvidersSection);
  await screen.getByRole('button', { name: 'Initialize and start' }).click();
  show({ status: 'configuring' });
  await expect.element(screen.getByLabelText('Transitioning State')).toHaveTextContent('Initializing');
  // The status is back to 'installed' before the call fails, and the error must show on that card.
  show(installed);
  initialization.reject(new Error('No space left'));
  await expect.element(screen.getByText('No space left')).toBeVisible();

  page.answer({ initializeProvider: async () => {} });
  await screen.getByRole('button', { name: 'Initialize and start' }).click();
  // Nobody clicks here: the earlier choice to initialize and start makes the section call
  // `startProvider` once the provider is configured.
  show({ status: 'configured' });
  await expect.element(screen.getByLabelText('Transitioning State')).toHaveTextContent('Starting');
  expect(window.startProvider).toHaveBeenCalledOnce();
  start.reject(new Error('The port is taken'));
  await expect.element(screen.getByText('The port is taken')).toBeVisible();

  // The provider tells of its change before the call is over.
  page.answer({ startProvider: async () => page.send('provider-change', {}) });
  await screen.getByRole('button', { name: 'Run Docker' }).click();
  // A new start clears the old error. The store still says 'configured', so the button comes back.
  await expect.element(screen.getByText('The port is taken')).not.toBeInTheDocument();
  await expect.element(screen.getByRole('button', { name: 'Run Docker' })).toBeVisible();
});
