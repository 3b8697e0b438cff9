/*
 * Exercises the provider registry through its public methods and the messages its test sender has
 * recorded. Interval timers are faked, so a test decides when the registry polls its providers:
 * 4000 ms are two rounds. Promises and other timers stay real, which the tests on announcements
 * and on garbage collection need. The rest covers ids, replaced registrations, permission to
 * update and the lists drawn from all providers.
 */
import { setImmediate as nextTurn } from 'node:timers/promises';
import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import type { ContainerProviderConnection, ProviderLifecycle, ProviderStatus } from '@velkor-desktop/api';
import { Disposable } from '@velkor-desktop/core-api/events/Disposable';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestProviderRegistry } from '../testing/createTestProviderRegistry.ts';

// The flag has to be set before the new context is created, because only contexts made afterwards
// have a global `gc` to hand out.
setFlagsFromString('--expose-gc');
const collectGarbage: () => void = runInNewContext('gc');

beforeEach(() => {
  // Has to happen before a test creates its registry, which starts its interval on construction.
  // Immediates and timeouts stay real, or the waiting in the garbage collection test would hang.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
});

afterEach(() => {
  vi.useRealTimers();
});

const options = (id: string, status: ProviderStatus = 'installed') => ({ id, name: id, status });

test('internal ids are never given twice; a provider id finds the first of its name', async () => {
  const { registry, apiSender } = await createTestProviderRegistry();
  const first = registry.createProvider('me.docker', 'Docker', options('Docker'));
  // Shares its name and provider id with the first, but comes from another extension and gets the
  // internal id `1`.
  registry.createProvider('me.other', 'Other', options('Docker'));
  expect(registry.getMatchingProviderInternalId('Docker')).toBe('0');
  first.dispose();
  first.dispose();
  // Gets `2` although just one provider is left: ids come from a counter and not from the number
  // of providers.
  registry.createProvider('me.kind', 'Kind', options('Kind'));
  expect(registry.getProviderInfos().map(({ name, internalId }) => [name, internalId])).toEqual([
    ['Kind', '2'],
    ['Docker', '1'],
  ]);
  expect(registry.getProviderInfo('0')).toBeUndefined();
  expect(() => registry.getMatchingProvider('0')).toThrow('no provider matching provider id 0');
  expect(apiSender.dataOf('provider-create')).toEqual(['0', '1', '2']);
  // One message for two calls of `dispose`, and it carries the provider id where the creation
  // carried the internal one.
  expect(apiSender.dataOf('provider-delete')).toEqual(['Docker']);
});

test('tells of a provider that says something new about itself', async () => {
  const { registry, apiSender } = await createTestProviderRegistry();
  const provider = registry.createProvider('me.docker', 'Docker', { ...options('Docker'), version: '1.2' });
  const [followed, changes, versions, warnings] = [vi.fn(), vi.fn(), vi.fn(), vi.fn()];
  // Gives the announcement of the creation its turn before anybody listens, so the change counted
  // below comes from the new status.
  await Promise.resolve();
  registry.onDidUpdateProviderStatus('0', ({ status }) => followed(status));
  // Reads the status at the moment of the announcement, which shows that listeners already find
  // the new state.
  registry.onDidChange(() => changes(registry.getProviderInfo('0')?.status));
  provider.onDidUpdateVersion(versions);
  provider.onDidUpdateWarnings(warnings);

  provider.updateStatus('started');
  // Repeating the current status tells nobody, hence the single calls expected below.
  provider.updateStatus('started');
  expect(followed).toHaveBeenCalledExactlyOnceWith('started');
  await Promise.resolve();
  // Changes are announced a microtask later, while the status listener above was called at once.
  expect(changes).toHaveBeenCalledExactlyOnceWith('started');
  expect(apiSender.dataOf('provider:update-status')).toEqual(['Docker']);

  provider.updateVersion(undefined);
  // Listeners get an empty string for a missing version, while the provider's info leaves it
  // undefined.
  expect(versions).toHaveBeenCalledExactlyOnceWith('');
  expect(registry.getProviderInfo('0')?.version).toBeUndefined();
  provider.updateWarnings([]);
  expect(warnings).toHaveBeenCalledOnce();
});

const lifecycleOf = (status: () => ProviderStatus): ProviderLifecycle => ({
  start: async () => {},
  stop: async () => {},
  status,
});

test('asks lifecycles for their status; one that throws harms nobody else', async () => {
  const failures = vi.spyOn(console, 'error').mockReturnValue();
  const { registry, apiSender } = await createTestProviderRegistry();
  // The lifecycle below reads this variable on each poll, so assigning to it later acts like an
  // engine changing by itself.
  let status: ProviderStatus = 'stopped';
  registry.createProvider('me.broken', 'Broken', options('broken')).registerLifecycle(
    lifecycleOf(() => {
      throw new Error('careless');
    }),
  );
  registry
    .createProvider('me.good', 'Good', options('good', status))
    .registerLifecycle(lifecycleOf(() => status));

  vi.advanceTimersByTime(4000);
  // Sorted from Z to A, so `Good` comes first. The provider whose lifecycle throws becomes
  // `unknown`.
  expect(registry.getProviderInfos().map(provider => provider.status)).toEqual(['stopped', 'unknown']);
  status = 'started';
  vi.advanceTimersByTime(4000);
  expect(registry.getProviderInfo('1')?.status).toBe('started');
  // The first round reports both providers and the second finds nothing new. After the change,
  // `good` alone is reported again.
  expect(apiSender.dataOf('provider:update-status')).toEqual(['broken', 'good', 'good']);
  // The broken lifecycle throws in all four rounds, but the failure is logged once.
  expect(failures).toHaveBeenCalledOnce();
  failures.mockRestore();
});

test('reports warnings when they have changed', async () => {
  const { registry, apiSender } = await createTestProviderRegistry();
  const provider = registry.createProvider('me.docker', 'Docker', options('docker'));
  vi.advanceTimersByTime(4000);
  // The first round reports even a provider without warnings, as there is nothing to compare with
  // yet; the second stays silent.
  expect(apiSender.dataOf('provider:update-warnings')).toEqual(['docker']);
  provider.updateWarnings([{ name: 'No socket' }]);
  vi.advanceTimersByTime(4000);
  // The second entry comes from the next round.
  expect(apiSender.dataOf('provider:update-warnings')).toEqual(['docker', 'docker']);
});

test('warnings that lead back to themselves keep nobody from following the other providers', async () => {
  const { registry, apiSender } = await createTestProviderRegistry();
  const warning = { name: 'No socket', details: '' };
  // The warning becomes its own `cause`, a cycle on which `JSON.stringify` would throw.
  const warnings = [Object.assign(warning, { cause: warning })];
  registry.createProvider('me.odd', 'Odd', { ...options('odd'), warnings });
  registry.createProvider('me.good', 'Good', options('good'));
  vi.advanceTimersByTime(4000);
  // Changes the warning in place: the list and its object stay the same, so comparing references
  // would miss it.
  warning.details = 'It was removed';
  vi.advanceTimersByTime(4000);
  // `good` is polled after `odd`, so its entry shows that the cycle did not end the round.
  expect(apiSender.dataOf('provider:update-warnings')).toEqual(['odd', 'good', 'odd']);
});

test('a replaced registration takes nothing of its successor along', async () => {
  const { registry } = await createTestProviderRegistry();
  const provider = registry.createProvider('me.docker', 'Docker', options('docker'));
  const first = provider.registerLifecycle(lifecycleOf(() => 'started'));
  const second = provider.registerLifecycle(lifecycleOf(() => 'started'));
  // Disposing of the replaced registration must leave the second in place; only disposing of that
  // one takes the ability to start away.
  first.dispose();
  expect(registry.getProviderInfo('0')).toMatchObject({
    canStart: true,
    lifecycleMethods: ['start', 'stop'],
  });
  second.dispose();
  expect(registry.getProviderInfo('0')).toMatchObject({ canStart: false });

  const factory = provider.setContainerProviderConnectionFactory({});
  provider.setContainerProviderConnectionFactory({ creationDisplayName: 'Machine' });
  factory.dispose();
  expect(registry.getProviderInfo('0')).toMatchObject({
    containerProviderConnectionCreation: true,
    containerProviderConnectionCreationDisplayName: 'Machine',
  });
});

test.each(['before', 'after'])(
  'what was registered %s its provider has gone is free, and the cleanup can still run',
  async when => {
    const { registry } = await createTestProviderRegistry();
    // Gives the autostart registration below an engine to register with.
    registry.autostarts.registerAutostartEngine({ registerProvider: () => Disposable.noop });
    const removeFiles = vi.fn(async () => {});

    /** Keeps no disposable. */
    const runExtension = (): [name: string, registered: WeakRef<object>][] => {
      const provider = registry.createProvider('me.docker', 'Docker', options('docker'));
      // Closes over `removeFiles` alone and not over the objects whose release is checked, so the
      // cleanup may outlive the provider without holding them.
      provider.registerCleanup({ getActions: async () => [{ name: 'files', execute: removeFiles }] });
      // In the `after` case the provider is gone before anything but the cleanup is registered.
      // The disposal further down is then its second.
      if (when === 'after') provider.dispose();
      const lifecycle = lifecycleOf(() => 'started');
      const installation = { install: async () => {} };
      const update = { version: '2', update: async () => {} };
      const autostart = { start: async () => {} };
      provider.registerLifecycle(lifecycle);
      provider.registerInstallation(installation);
      provider.registerUpdate(update);
      provider.registerAutostart(autostart);
      provider.dispose();
      const registered = { lifecycle, installation, update, autostart };
      // Weak references are all that leaves the function; returning the objects would keep them
      // alive and the test could not succeed.
      return Object.entries(registered).map(([name, object]) => [name, new WeakRef(object)]);
    };
    const registered = runExtension();
    await expect
      .poll(async () => {
        // A weak reference keeps its target alive until the current job ends, once it is created
        // or read. Each attempt therefore waits for a new turn before collecting.
        await nextTurn();
        collectGarbage();
        // Returns names, so a failing run says which registration is still being held.
        return registered.filter(([, object]) => object.deref()).map(([name]) => name);
      })
      .toEqual([]);

    await registry.cleanups.executeCleanupActions(console, []);
    expect(removeFiles).toHaveBeenCalledOnce();
  },
);

test.each([
  [undefined, true],
  [['me.docker'], true],
  [['me.other'], false],
  [[], false],
])('with %j allowed to update engines, me.docker may: %s', async (allowed, isAllowed) => {
  const log = vi.spyOn(console, 'log').mockReturnValue();
  const { registry, configurationRegistry } = await createTestProviderRegistry();
  if (allowed) await configurationRegistry.updateConfigurationValue('providers.allowUpdate', allowed);
  const provider = registry.createProvider('me.docker', 'Docker', options('docker'));
  const update = provider.registerUpdate({ version: '2', update: async () => {} });
  expect(registry.getProviderInfo('0')?.updateInfo).toEqual(isAllowed ? { version: '2' } : undefined);
  // Works in the blocked rows too, where the disposable has nothing to remove.
  update.dispose();
  expect(registry.getProviderInfo('0')?.updateInfo).toBeUndefined();
  log.mockRestore();
});

test('the factories that can create, and the container connections, of all providers', async () => {
  const { registry } = await createTestProviderRegistry();
  const images = { icon: 'docker.png' };
  const docker = registry.createProvider('me.docker', 'Docker', { ...options('docker'), images });
  const kind = registry.createProvider('me.kind', 'Kind', options('kind'));
  const connection: ContainerProviderConnection = {
    name: 'engine',
    type: 'docker',
    endpoint: { socketPath: '/docker.sock' },
    status: () => 'started',
  };
  docker.registerContainerProviderConnection(connection);
  docker.setVmProviderConnectionFactory({ create: async () => {}, creationDisplayName: 'Machine' });
  // Has `initialize` but no `create`, so it is missing from the factories expected below, while
  // the same provider's `vm` factory is listed.
  docker.setContainerProviderConnectionFactory({ initialize: async () => {} });
  kind.setKubernetesProviderConnectionFactory({ create: async () => {} });

  expect(registry.getConnectionFactories()).toMatchObject([
    { providerId: 'docker', type: 'vm', creationDisplayName: 'Machine', images },
    { providerId: 'kind', type: 'kubernetes' },
  ]);
  expect(registry.getContainerConnections()).toEqual([{ providerId: 'docker', connection }]);
});
