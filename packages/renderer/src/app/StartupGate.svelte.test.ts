/*
 * Checks what the gate shows until the system is ready and the colours are settled, and what
 * becomes of requests that arrive before. The bridge is faked: answers stand for calls to the main
 * process, and page.send for its events. Behind the gate a plain frame with the route table takes
 * the place of the shell, so a screen's name in the text means that the gate has opened.
 */
import '../testing/fakePage.ts';
import { NavigationPage } from '@velkor-desktop/core-api/navigation-page';
import { get } from 'svelte/store';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { lastPage } from '../navigation/pageTrail.ts';
import { router } from '../navigation/Router.ts';
import { page } from '../testing/fakePage.ts';
import { colorsSettled } from '../theme/colors.ts';
import StartupGate from './StartupGate.svelte';

vi.mock('./AppShell.svelte', () => import('../testing/RouteTableFrame.svelte'));
vi.mock('../navigation/LazyScreen.svelte', () => import('../testing/ScreenProbe.svelte'));

beforeEach(() => {
  router.goto('/');
  page.answer({
    // By default the system is not ready, so a gate opens only when a test answers otherwise or
    // sends the event.
    extensionSystemIsReady: async () => false,
    extensionSystemIsExtensionsStarted: async () => false,
    getConfigurationProperties: async () => ({}),
    getConfigurationValue: async () => undefined,
    listColors: async () => [],
    readWindowStorage: async () => ({}),
    telemetryPage: async () => {},
  });
});

test('an early page waits for the system, then shows what links asked for meanwhile', async () => {
  const shown: string[] = [];
  // A store calls a new subscriber at once, so the list begins with the current address "/".
  onTestFinished(router.subscribe(({ url }) => void shown.push(url)));
  const screen = await render(StartupGate);
  const heading = screen.getByRole('heading', { name: 'Initializing...' });
  page.send('navigate', { page: NavigationPage.EXPERIMENTAL_FEATURES });
  page.send('install-extension:from-id', 'acme.tool');
  await expect.element(heading).toBeVisible();
  // Both requests have been received, but neither may move the router while the heading stands.
  expect(shown).toEqual(['/']);

  page.send('starting-extensions', 'true');
  await expect.element(screen.getByText('ExtensionDetailsScreen {"extensionId":"acme.tool"}')).toBeVisible();
  await expect.element(heading).not.toBeInTheDocument();
  // Both are carried out in the order they came: the settings page is passed through, and the
  // extension, asked for last, stays.
  expect(shown).toContain('/preferences/experimental');
  expect(get(lastPage)).toEqual({ name: 'Extensions', path: '/extensions' });
});

test('the frame waits for the colours of the theme, but not in vain', async () => {
  // This store is shared by the tests, and an earlier one may have left it settled.
  colorsSettled.set(false);
  const colors = Promise.withResolvers<never>();
  page.answer({ extensionSystemIsReady: async () => true, listColors: () => colors.promise });
  const report = vi.spyOn(console, 'error').mockReturnValue();
  const screen = await render(StartupGate);
  // Without this wait the heading could be seen merely because readiness had not been answered
  // yet, not because the colours are awaited.
  await vi.waitFor(() => expect(window.listColors).toHaveBeenCalled());
  await expect.element(screen.getByRole('heading', { name: 'Initializing...' })).toBeVisible();
  // A failed request settles the colours as well; otherwise the page would never get past the
  // heading.
  colors.reject(new Error('no colours'));
  await expect.element(screen.getByText('DashboardScreen')).toBeVisible();
  report.mockRestore();
});

test('a late page shows its content at once', async () => {
  // Readiness comes from the first question here, and no event is sent.
  page.answer({ extensionSystemIsReady: async () => true });
  const screen = await render(StartupGate);
  await expect.element(screen.getByText('DashboardScreen')).toBeVisible();
});
