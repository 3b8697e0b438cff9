/*
 * Runs the lifecycle operations against a test registry whose single provider has the internal id
 * `0`. The tests cover who gets to start or initialise a provider, in which order listeners hear
 * of it, which status remains afterwards, and where the log goes.
 */
import type { ProviderLifecycle, ProviderStatus } from '@velkor-desktop/api';
import { expect, test, vi } from 'vitest';
import { createTestProvider } from '../testing/createTestProvider.ts';

const lifecycle: ProviderLifecycle = {
  start: async () => {},
  stop: async () => {},
  status: () => 'started',
};

test('starting a provider is told afterwards, and has a context of its own', async () => {
  const { registry, provider } = await createTestProvider();
  const heard: string[] = [];
  // `void` drops the length that `push` returns, since `start` promises nothing.
  const start = vi.fn(async () => void heard.push('start'));
  provider.registerLifecycle({ ...lifecycle, start });
  registry.onDidUpdateProvider(({ id, status }) => heard.push(`${id} ${status}`));
  await registry.lifecycles.startProvider('0');
  // The order shows that the event waits for `start` to finish. The status is still `installed`
  // because starting does not set one by itself.
  expect(heard).toEqual(['start', '0 installed']);
  expect(start).toHaveBeenCalledWith(registry.lifecycles.getMatchingLifecycleContext('0'));
});

test('a provider without a lifecycle is started through its first connection', async () => {
  const { registry, provider } = await createTestProvider();
  const starting = () => registry.lifecycles.startProvider('0');
  await expect(starting()).rejects.toThrow('The provider does not have any connection to start');
  const start = vi.fn(async () => {});
  const machine = { name: 'machine', status: () => 'stopped' as const };
  provider.registerVmProviderConnection({ ...machine, lifecycle: { start } });
  await starting();
  expect(start).toHaveBeenCalledOnce();
  // Registered second, yet the next start picks this connection and fails on its missing
  // lifecycle: Kubernetes connections come before those of virtual machines.
  provider.registerKubernetesProviderConnection({ ...machine, endpoint: { apiURL: 'https://one' } });
  await expect(starting()).rejects.toThrow('The connection machine does not support start lifecycle');
  // Unlike `startProvider`, this method does not fall back to connections.
  await expect(registry.lifecycles.startProviderLifecycle('0')).rejects.toThrow(
    'no provider lifecycle matching provider id 0',
  );
});

test('a provider is initialised by whoever can, and is no more than installed when that fails', async () => {
  const { registry, provider, telemetry } = await createTestProvider();
  const statuses: ProviderStatus[] = [];
  provider.onDidUpdateStatus(status => statuses.push(status));
  const initializing = () => registry.lifecycles.initializeProvider('0');
  await expect(initializing()).rejects.toThrow('No initialize implementation found for this provider');
  const initialize = vi.fn(async () => {}).mockRejectedValueOnce(new Error('no disk'));
  provider.setVmProviderConnectionFactory({ initialize });
  await expect(initializing()).rejects.toThrow('no disk');
  // Two failed attempts, one without any implementation and one with `no disk`, each leave a pair
  // of statuses.
  expect(statuses).toEqual(['configuring', 'installed', 'configuring', 'installed']);
  expect(telemetry.track).toHaveBeenCalledWith('initializeProvider', { name: 'X' });

  const own = vi.fn(async () => {});
  provider.registerLifecycle({ ...lifecycle, initialize: own });
  await initializing();
  expect(own).toHaveBeenCalledOnce();
  // Still the one call from the failed attempt: the provider's own `initialize` is preferred to
  // the factory's.
  expect(initialize).toHaveBeenCalledOnce();
  // Success sets no further status; moving on from `configuring` is up to the provider.
  expect(provider.status).toBe('configuring');
});

test('the log of an operation reaches its context', async () => {
  const { registry, provider } = await createTestProvider();
  provider.registerLifecycle({ ...lifecycle, stop: async context => context.log.warn('slowly') });
  await registry.lifecycles.stopProviderLifecycle('0');
  const reader = { log: vi.fn(), warn: vi.fn(), error: vi.fn() };
  const { log } = registry.lifecycles.getMatchingLifecycleContext('0');
  // The handler is set after the operation has ended and still receives `slowly`, so the log keeps
  // what was written before anybody read it.
  log.setLogHandler(reader);
  expect(reader.warn).toHaveBeenCalledWith('slowly');
});
