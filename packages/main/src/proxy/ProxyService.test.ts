import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { ProxyState } from '@velkor-desktop/core-api';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { expect, onTestFinished, test, vi } from 'vitest';
import { Certificates } from '../certificates/Certificates.ts';
import type { Host } from '../host/Host.ts';
import { createTestConfigurationRegistry } from '../testing/createTestConfigurationRegistry.ts';
import { createTestHost } from '../testing/createTestHost.ts';
import { ProxyService } from './ProxyService.ts';

const { PROXY_SYSTEM, PROXY_MANUAL, PROXY_DISABLED } = ProxyState;

async function createProxyService({ settings = {}, locked = {}, host = {} as Partial<Host> } = {}) {
  const folder = await createTemporaryFolder();
  await writeFile(join(folder, 'default-settings.json'), JSON.stringify(locked));
  await writeFile(join(folder, 'locked.json'), JSON.stringify({ locked: Object.keys(locked) }));
  const configuration = await createTestConfigurationRegistry({ folder });
  for (const [key, value] of Object.entries(settings)) {
    await configuration.updateConfigurationValue(key, value);
  }
  const { fetch } = globalThis;
  onTestFinished(() => {
    globalThis.fetch = fetch;
  });
  const proxyService = new ProxyService(configuration, new Certificates(), createTestHost(host));
  await proxyService.init();
  return { proxyService, configuration, folder };
}

const manual = { 'proxy.http': 'a:1', 'proxy.https': 'https://b:2', 'proxy.no': 'local' };

test.each([
  [PROXY_MANUAL, PROXY_MANUAL, { httpProxy: 'http://a:1', httpsProxy: 'https://b:2', noProxy: 'local' }],
  [true, PROXY_MANUAL, { httpProxy: 'http://a:1', httpsProxy: 'https://b:2', noProxy: 'local' }],
  [false, PROXY_SYSTEM, { httpProxy: 'http://env' }],
  ['nonsense', PROXY_SYSTEM, { httpProxy: 'http://env' }],
  [PROXY_DISABLED, PROXY_DISABLED, undefined],
])('the saved state %j is %j', async (enabled, state, expected) => {
  const host = { env: { HTTP_PROXY: 'http://env' } };
  const { proxyService } = await createProxyService({
    settings: { ...manual, 'proxy.enabled': enabled },
    host,
  });
  expect(proxyService.getState()).toBe(state);
  expect(proxyService.proxy).toEqual(expected);
  expect(proxyService.isEnabled()).toBe(expected !== undefined);
});

test('without an address there is no proxy, whatever the state', async () => {
  const { proxyService } = await createProxyService({ settings: { 'proxy.enabled': PROXY_MANUAL } });
  expect(proxyService.isEnabled()).toBe(false);
});

test("the user's addresses are completed, announced and saved; switching off keeps them", async () => {
  const { proxyService, configuration } = await createProxyService();
  const updates = vi.fn();
  const states = vi.fn();
  proxyService.onDidUpdateProxy(updates);
  proxyService.onDidStateChange(states);

  await proxyService.setState(PROXY_MANUAL);
  await proxyService.setProxy({ httpProxy: 'a:1', httpsProxy: '', noProxy: 'local' });
  expect(updates).toHaveBeenCalledExactlyOnceWith({ httpProxy: 'http://a:1', noProxy: 'local' });
  expect(configuration.getConfigurationValue('proxy.http')).toBe('http://a:1');

  await proxyService.setState(PROXY_DISABLED);
  expect(proxyService.proxy).toBeUndefined();
  await proxyService.setProxy({ httpProxy: 'http://b:2', noProxy: 'local' });
  expect(updates).toHaveBeenCalledOnce();
  await proxyService.setState(PROXY_MANUAL);
  expect(proxyService.proxy).toEqual({ httpProxy: 'http://b:2', noProxy: 'local' });
  expect(states.mock.calls).toEqual([[false], [false], [true]]);

  await proxyService.setProxy({ httpProxy: '', httpsProxy: '', noProxy: '' });
  expect(updates).toHaveBeenLastCalledWith({ noProxy: '' });

  await proxyService.setProxy({ httpProxy: 'http://mis typed:1' });
  expect(proxyService.proxy?.httpProxy).toBe('http://mis typed:1');
});

test('follows settings that are changed elsewhere', async () => {
  const { proxyService, configuration } = await createProxyService({
    settings: { ...manual, 'proxy.enabled': PROXY_MANUAL },
  });
  await configuration.updateConfigurationValue('proxy.http', 'http://other');
  await vi.waitFor(() => expect(proxyService.proxy?.httpProxy).toBe('http://other'));
});

test("the system's late answer doesn't replace what the user has chosen meanwhile", async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  onTestFinished(() => void vi.restoreAllMocks());
  // Here the programs of macOS can't be found, which takes them a while, too.
  const { proxyService } = await createProxyService({ settings: manual, host: { platform: 'darwin' } });
  await Promise.all([proxyService.setState(PROXY_SYSTEM), proxyService.setState(PROXY_MANUAL)]);
  expect(proxyService.proxy?.httpProxy).toBe('http://a:1');
});

test('a login from the environment is used, but not saved', async () => {
  const address = 'http://me:se/c@ret@proxy:3128';
  const { proxyService, configuration, folder } = await createProxyService({
    host: { env: { HTTP_PROXY: address, HTTPS_PROXY: 'me:secret@proxy' } },
  });
  await proxyService.setProxy();
  expect(proxyService.proxy?.httpProxy).toBe(address);
  await configuration.asyncDispose();
  const saved: unknown = JSON.parse(await readFile(join(folder, 'settings.json'), 'utf8'));
  expect(saved).toMatchObject({ 'proxy.http': 'http://proxy:3128', 'proxy.https': 'proxy' });
});

test('what the administrator has locked stays, and is not copied into the user’s settings', async () => {
  const { proxyService, configuration, folder } = await createProxyService({
    locked: { 'proxy.enabled': PROXY_MANUAL, 'proxy.http': 'corp:1' },
  });
  await proxyService.setState(PROXY_DISABLED);
  await proxyService.setProxy({ httpProxy: 'http://other', httpsProxy: 'http://own' });
  expect(proxyService.getState()).toBe(PROXY_MANUAL);
  expect(proxyService.proxy).toMatchObject({ httpProxy: 'http://corp:1', httpsProxy: 'http://own' });
  await configuration.asyncDispose();
  const saved: unknown = JSON.parse(await readFile(join(folder, 'settings.json'), 'utf8'));
  expect(saved).toEqual({ 'proxy.https': 'http://own' });
});
