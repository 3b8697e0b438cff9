/*
 * Checks the proxy screen against a small fake of the main process, whose choice, current settings
 * and locked keys are variables that the tests set before rendering and read after an update.
 * Setting the choice or the settings writes back to them, so a second rendering sees what the
 * first one left. The last test needs no screen: it checks the message after an update directly.
 */
import '../../testing/fakePage.ts';
import '../../page.css';
import { PROXY_CONFIG_KEYS, ProxyState } from '@velkor-desktop/core-api';
import type { ProxySettings } from '@velkor-desktop/core-api/proxy-settings';
import { beforeEach, expect, test } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { page } from '../../testing/fakePage.ts';
import { containerConnectionInfo, providerInfo } from '../../testing/providerRecords.ts';
import { describeProxyUpdate } from './describeProxyUpdate.ts';
import ProxySettingsScreen from './ProxySettingsScreen.svelte';
import { proxyManualValuesCache } from './proxyManualValuesCache.ts';

const HTTP = 'http://stored.example.com:3128';

/**
 * Not reset between tests, so each test that renders the screen sets it first.
 */
let state: ProxyState;
let current: ProxySettings | undefined;
let locked: string[];

async function show() {
  const screen = await render(ProxySettingsScreen);
  const http = screen.getByRole('textbox', { name: 'Web Proxy (HTTP)' });
  // The button carries the present choice in its name, so the first argument must be what is
  // chosen at that moment.
  const choose = async (from: string, to: string): Promise<void> => {
    await screen.getByRole('button', { name: `Proxy configuration ${from}` }).click();
    await screen.getByRole('button', { name: to }).click();
  };
  return { screen, http, choose };
}

beforeEach(() => {
  // The cache belongs to the module and would carry typed values from one test into the next.
  proxyManualValuesCache.settings = undefined;
  current = undefined;
  locked = [];
  page.answer({
    getProxyState: async () => state,
    setProxyState: async next => {
      state = next;
    },
    getProxySettings: async () => current,
    updateProxySettings: async next => {
      current = next;
    },
    getConfigurationValue: async key => (key === PROXY_CONFIG_KEYS.HTTP ? HTTP : ''),
    // Only locked keys get a record; a key without one counts as not locked.
    getConfigurationProperties: async () =>
      Object.fromEntries(locked.map(id => [id, { id, title: '', parentId: 'proxy', locked: true }])),
    getProviderInfos: async () => [],
    showMessageBox: async () => ({}),
  });
});

test('an update while no proxy is used leaves the stored ones as they are', async () => {
  state = ProxyState.PROXY_DISABLED;
  const { screen, http } = await show();
  await expect.element(http).toHaveValue(HTTP);
  await expect.element(http).toBeDisabled();
  await screen.getByRole('button', { name: 'Update' }).click();
  // Nothing was current at first, so the form had filled itself from the stored values; sending
  // them back must not blank the HTTP address.
  await expect.poll(() => current).toEqual({ httpProxy: HTTP, httpsProxy: '', noProxy: '' });
});

test("the user's own proxies are there again after the system's were used", async () => {
  state = ProxyState.PROXY_MANUAL;
  current = { httpProxy: HTTP };
  const { screen, http, choose } = await show();
  await expect.element(http).toHaveValue(HTTP);
  // Read as a URL, "localhost:" is the scheme and no host is left, hence a different message than
  // for a plain word.
  await http.fill('localhost:3128');
  await expect.element(screen.getByText('Hostname missing from localhost:3128')).toBeVisible();
  await http.fill('word');
  await expect.element(screen.getByText('Value word should be an URL')).toBeVisible();
  await http.fill('http://typed:1');
  await expect.element(http).not.toHaveAttribute('aria-invalid');

  await choose('Manual', 'System');
  await screen.getByRole('button', { name: 'Update' }).click();
  await expect.poll(() => state).toBe(ProxyState.PROXY_SYSTEM);
  // Choosing the system's proxies sends the choice alone, so the current settings still hold the
  // old address.
  expect(window.updateProxySettings).not.toHaveBeenCalled();
  // With the first form gone, the typed address can only come from the cache.
  await screen.unmount();

  const later = await show();
  await expect.element(later.http).toHaveValue('http://typed:1');
  await later.choose('System', 'Manual');
  await expect.element(later.http).toBeEnabled();
});

test('what the organization manages is shown, and stays as it is', async () => {
  state = ProxyState.PROXY_MANUAL;
  current = { httpProxy: 'http://mine' };
  locked = [PROXY_CONFIG_KEYS.HTTP, PROXY_CONFIG_KEYS.ENABLED];
  const { screen, http } = await show();
  await expect.element(http).toHaveValue(HTTP);
  await expect.element(http).toBeDisabled();
  await expect.element(screen.getByRole('textbox', { name: 'Secure Web Proxy (HTTPS)' })).toBeEnabled();
  await expect.element(screen.getByRole('button', { name: 'Proxy configuration Manual' })).toBeDisabled();
  // One for the HTTP field and one for the choice itself, the two locked keys.
  expect(screen.getByText('Managed by your organization').elements()).toHaveLength(2);
});

const native = containerConnectionInfo();
const machine = containerConnectionInfo({ vmType: { id: 'qemu', name: 'QEMU' } });
const stopped = containerConnectionInfo({ status: 'stopped' });

// A stopped connection alone asks for nothing more. The native one brings the advice on running
// containers, and one with a machine type adds that a restart might be needed.
test.each([
  [[stopped], 'info', /applied\.$/],
  [[native, stopped], 'warning', /applied\. Running containers will need to be restarted to pick up/],
  [[native, machine], 'warning', /applied\. You might need to restart .+ restart\. Running containers/],
])('after an update says what is still to do: %#', (containerConnections, type, message) => {
  expect(describeProxyUpdate([providerInfo({ containerConnections })])).toEqual({
    type,
    message: expect.stringMatching(message),
  });
});
