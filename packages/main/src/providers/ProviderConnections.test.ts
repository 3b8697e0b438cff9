/*
 * Follows container, Kubernetes and VM connections from registration to removal and checks which
 * registry events, sender messages and usage events come of it. Faked intervals drive the regular
 * status check, and an engine counts as ready once `engines.attach` has been called with its id.
 * Other tests cover a disposed provider, status calls that fail, and the info that describes what
 * a connection can do.
 */
import type {
  ContainerProviderConnection,
  KubernetesProviderConnection,
  ProviderConnectionStatus,
  VmProviderConnection,
} from '@velkor-desktop/api';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestProvider } from '../testing/createTestProvider.ts';

beforeEach(() => {
  // Only the interval functions are faked. Promises and microtasks run as usual, so awaiting
  // `createTestProvider` still settles.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
});

afterEach(() => {
  vi.useRealTimers();
});

/**
 * Takes the status as a function, so that a test can change what the next check reads without
 * registering anew.
 */
const container = (
  status: () => ProviderConnectionStatus | undefined,
  name = 'engine',
): ContainerProviderConnection => ({
  name,
  type: 'docker',
  endpoint: { socketPath: `/${name}.sock` },
  status,
});

test('a container connection comes, changes its status, and goes; everybody hears of it', async () => {
  const { registry, provider, engines, apiSender } = await createTestProvider();
  const heard: unknown[] = [];
  registry.onDidRegisterContainerConnection(({ providerId }) => heard.push(['registered', providerId]));
  registry.onDidUpdateContainerConnection(({ status }) => heard.push(['updated', status]));
  registry.onDidUnregisterContainerConnection(({ providerId }) => heard.push(['unregistered', providerId]));

  let status: ProviderConnectionStatus = 'starting';
  const connection = container(() => status);
  const registration = provider.registerContainerProviderConnection(connection);
  // The engine's id joins the provider's id and the connection's name: 'x' and 'engine' give
  // 'x.engine'.
  expect(engines.registered).toEqual(['x.engine']);
  vi.advanceTimersByTime(4000);
  status = 'started';
  vi.advanceTimersByTime(4000);
  // The connection says 'started' by now, but its engine isn't attached yet. The check holds the
  // news back, and 'starting' stays the last thing heard.
  expect(heard.at(-1)).toEqual(['updated', 'starting']);
  engines.attach('x.engine');
  vi.advanceTimersByTime(4000);
  registration.dispose();
  // Time goes on after the removal to show that no check reports the connection any more.
  vi.advanceTimersByTime(4000);
  expect(heard).toEqual([
    ['registered', 'x'],
    ['updated', 'starting'],
    ['updated', 'started'],
    ['unregistered', 'x'],
  ]);
  // One message for 'starting' and one for 'started'; coming and going don't send it.
  expect(apiSender.dataOf('provider-container-connection-update-status')).toHaveLength(2);
  expect(engines.registered).toEqual([]);

  // The same object comes back. Its last status was forgotten on removal, so 'started' is news
  // again, although it was also the last status before.
  provider.registerContainerProviderConnection(connection);
  vi.advanceTimersByTime(2000);
  expect(heard.at(-1)).toEqual(['updated', 'started']);
});

test('a disposed provider takes its connections along and is asked no more', async () => {
  const { provider, engines } = await createTestProvider();
  const status = vi.fn(() => 'started' as const);
  provider.registerContainerProviderConnection(container(status));
  provider.dispose();
  // Its extension may not have noticed.
  provider.registerContainerProviderConnection(container(status, 'late'));
  // Empty for two reasons: the first engine went with the provider, and the late registration left
  // none behind.
  expect(engines.registered).toEqual([]);
  // Drops the calls made so far, so that the expectation speaks of the next ten seconds alone.
  status.mockClear();
  vi.advanceTimersByTime(10_000);
  expect(status).not.toHaveBeenCalled();
});

// The second case returns an object where a status text belongs; `JSON.parse` gives `any`, which
// gets it past the type check.
test.each([
  [
    'throws',
    () => {
      throw new Error('careless');
    },
  ],
  ['gives no text', () => JSON.parse('{}')],
])(
  'a connection whose status call %s is unknown, and the others are followed all the same',
  async (_, fail) => {
    const failures = vi.spyOn(console, 'error').mockReturnValue();
    const { registry, provider, engines } = await createTestProvider();
    engines.attach('x.good');
    const updates = vi.fn();
    registry.onDidUpdateContainerConnection(({ connection, status }) => updates(connection.name, status));
    provider.registerContainerProviderConnection(container(fail, 'broken'));
    provider.registerContainerProviderConnection(container(() => 'started', 'good'));
    vi.advanceTimersByTime(4000);
    // The broken connection is registered first, so this also shows that its failure doesn't end
    // the round before 'good' is reached.
    expect(updates.mock.calls).toEqual([
      ['broken', 'unknown'],
      ['good', 'started'],
    ]);
    // The failure is logged a single time in the whole four seconds.
    expect(failures).toHaveBeenCalledOnce();
    failures.mockRestore();
  },
);

test.each(['kubernetes', 'vm'] as const)(
  'a %s connection comes, changes its status, and goes',
  async type => {
    const { registry, provider, apiSender, telemetry } = await createTestProvider();
    let status: ProviderConnectionStatus = 'stopped';
    const vm: VmProviderConnection = { name: 'one', status: () => status };
    const cluster: KubernetesProviderConnection = { ...vm, endpoint: { apiURL: 'https://one' } };
    const registration =
      type === 'vm'
        ? provider.registerVmProviderConnection(vm)
        : provider.registerKubernetesProviderConnection(cluster);
    // Sent on registration itself, before any time has passed.
    expect(apiSender.dataOf(`provider-register-${type}-connection`)).toEqual([{ name: 'one' }]);
    expect(telemetry.track).toHaveBeenCalledWith(expect.stringMatching(new RegExp(type, 'i')), {
      name: 'one',
      total: 1,
    });
    vi.advanceTimersByTime(4000);
    // Registering has already remembered 'stopped', so the check finds nothing new, unlike with a
    // container connection, whose first status is reported.
    expect(apiSender.dataOf('provider-change')).toHaveLength(0);
    status = 'started';
    vi.advanceTimersByTime(4000);
    expect(apiSender.dataOf('provider-change')).toHaveLength(1);
    expect(registry.getProviderInfo('0')?.[`${type}Connections`]).toMatchObject([
      { connectionType: type, name: 'one', status: 'started' },
    ]);
    registration.dispose();
    // One for the change to 'started', one more for the removal.
    expect(apiSender.dataOf('provider-change')).toHaveLength(2);
    expect(apiSender.dataOf(`provider-unregister-${type}-connection`)).toEqual([{ name: 'one' }]);
  },
);

test('describes what a connection can do', async () => {
  const { registry, provider } = await createTestProvider();
  const lifecycle = { stop: async () => {}, start: async () => {} };
  // The status call gives undefined, which is shown as 'unknown'. `lifecycle` names `stop` before
  // `start`, yet the info lists 'start' first, and the missing edit and delete turn into false
  // flags.
  provider.registerContainerProviderConnection({
    ...container(() => undefined),
    lifecycle,
    vmType: 'wsl',
    error: 'no disk',
  });
  expect(registry.getProviderInfo('0')?.containerConnections).toEqual([
    {
      connectionType: 'container',
      registrationId: expect.any(String),
      name: 'engine',
      displayName: 'engine',
      type: 'docker',
      endpoint: { socketPath: '/engine.sock' },
      status: 'unknown',
      error: 'no disk',
      shellAccess: false,
      vmType: { id: 'wsl', name: 'wsl' },
      lifecycleMethods: ['start', 'stop'],
      canStart: true,
      canStop: true,
      canEdit: false,
      canDelete: false,
    },
  ]);
});
