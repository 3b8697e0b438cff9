/*
 * Checks the one-line system status against a real provider registry, status bar and
 * configuration, with a recording sender in place of the page. `createOverview` wires these
 * together under fake timers, so that the tests can step over the grace period and later checks
 * without waiting. The table reads `getStatus` directly, while the other tests follow the messages
 * that changes cause. Those messages may arrive a little later, which is why they are awaited with
 * `vi.waitFor`.
 */
import type {
  ContainerProviderConnection,
  ProviderConnectionStatus,
  ProviderStatus,
} from '@velkor-desktop/api';
import { RecordingApiSender } from '@velkor-desktop/testing/RecordingApiSender';
import { expect, onTestFinished, test, vi } from 'vitest';
import { ExperimentalConfigurationManager } from '../configuration/ExperimentalConfigurationManager.ts';
import { StatusBarRegistry } from '../statusbar/StatusBarRegistry.ts';
import { createTestProviderRegistry } from '../testing/createTestProviderRegistry.ts';
import { SystemOverviewStatus } from './SystemOverviewStatus.ts';

/**
 * The timers must be faked before `init` runs, because `init` starts the grace timer. Only the
 * timeout and interval functions are replaced, so promises and dates work as usual.
 */
async function createOverview() {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'] });
  onTestFinished(() => void vi.useRealTimers());
  const { registry, configurationRegistry } = await createTestProviderRegistry();
  const apiSender = new RecordingApiSender();
  const statusBar = new StatusBarRegistry(apiSender);
  const experiments = new ExperimentalConfigurationManager(configurationRegistry, { track: () => {} });
  const overview = new SystemOverviewStatus(
    configurationRegistry,
    statusBar,
    registry,
    experiments,
    apiSender,
    () => {},
  );
  overview.init();
  onTestFinished(() => overview.dispose());
  const addProvider = (status: ProviderStatus) =>
    registry.createProvider('acme.x', 'X', { id: 'x', name: 'X', status });
  return { overview, apiSender, statusBar, experiments, addProvider };
}

/**
 * A stopped engine unless the fields say otherwise: they are spread last and so win over the
 * defaults. `engine({ error: 'no memory' })` is therefore both stopped and failed.
 */
const engine = (fields: Partial<ContainerProviderConnection>): ContainerProviderConnection => ({
  name: 'engine',
  type: 'docker',
  endpoint: { socketPath: '/nonexistent' },
  status: () => 'stopped',
  ...fields,
});

// Each row gives the providers' statuses, the connections of the first provider and the expected
// summary. The rows also fix the precedence: a failure outweighs everything else, and one started
// engine is enough for a healthy status although the other is stopped. The last row shows that a
// provider's own error doesn't count while no connection has failed.
test.each<[string, ProviderStatus[], Partial<ContainerProviderConnection>[], string]>([
  ['nothing', [], [], 'stable: Some systems are stopped'],
  ['a provider being set up', ['configuring'], [], 'progressing: Starting up...'],
  ['a provider that stops', ['stopping'], [], 'progressing: Stopping...'],
  ['one of two engines', ['started'], [{ status: () => 'started' }, {}], 'healthy: All systems operational'],
  ['an engine that starts', ['started'], [{ status: () => 'starting' }, {}], 'progressing: Starting up...'],
  ['an engine that failed', ['started'], [{ error: 'no memory' }, {}], 'critical: Error detected'],
  [
    'an engine and a provider that failed',
    ['error'],
    [{ error: 'no memory' }],
    'critical: Multiple errors detected',
  ],
  ['a failed provider alone', ['error'], [{}], 'stable: Some systems are stopped'],
])('sums up %s', async (_case, providers, connections, expected) => {
  const { overview, addProvider } = await createOverview();
  // Ends the grace period, since the rows with failures would otherwise read 'Initializing...'.
  vi.advanceTimersByTime(8000);
  const [provider] = providers.map(addProvider);
  // The index keeps the names of a provider's engines apart: `engine0`, `engine1`.
  connections.forEach((fields, index) => {
    provider?.registerContainerProviderConnection(engine({ name: `engine${index}`, ...fields }));
  });
  const { status, text } = overview.getStatus();
  expect(`${status}: ${text}`).toBe(expected);
});

test('alarms nobody before the start is over, and only on the enhanced dashboard', async () => {
  const { apiSender, statusBar, experiments, addProvider } = await createOverview();
  const last = () => apiSender.dataOf('dashboard:system-overview-status').at(-1);
  const entries = () => statusBar.getStatusBarEntries().map(({ entry }) => entry.text);
  addProvider('started').registerContainerProviderConnection(engine({ error: 'no memory' }));
  // The failure is known already, but it is reported as progress until the 8000 ms are over.
  // Nothing changes in the registry after that, so the next message comes from the grace timer
  // itself.
  await vi.waitFor(() => expect(last()).toEqual({ status: 'progressing', text: 'Initializing...' }));
  vi.advanceTimersByTime(8000);
  await vi.waitFor(() => expect(last()).toEqual({ status: 'critical', text: 'Error detected' }));
  // The page is told of the failure even with the experiment off; only the status bar entry
  // depends on it.
  expect(entries()).toEqual([]);

  // Switching the experiment must act on the present failure at once, without waiting for another
  // change of a provider.
  await experiments.enableExperimentalConfiguration('dashboard.enhancedDashboard');
  await vi.waitFor(() => expect(entries()).toEqual(['Error detected']));
  await experiments.disableExperimentalConfiguration('dashboard.enhancedDashboard');
  await vi.waitFor(() => expect(entries()).toEqual([]));
  // The state at the start isn't sent, so the list holds the two switches alone.
  expect(apiSender.dataOf('enhanced-dashboard-enabled')).toEqual([true, false]);
});

test('tells the status that a provider has after its change', async () => {
  const { apiSender, addProvider } = await createOverview();
  const provider = addProvider('configuring');
  // Follows the creation in the same turn. The exact list below demands a single message with the
  // later status; a summary made while the provider was still configuring would read 'Starting
  // up...'.
  provider.updateStatus('configured');
  await vi.waitFor(() =>
    expect(apiSender.dataOf('dashboard:system-overview-status')).toEqual([
      { status: 'stable', text: 'Some systems are stopped' },
    ]),
  );
});

test('follows a cluster that starts by itself', async () => {
  const { apiSender, addProvider } = await createOverview();
  const last = () => apiSender.dataOf('dashboard:system-overview-status').at(-1);
  // The connection's `status` function reads this variable at each call, so assigning to it
  // changes the cluster without telling the registry.
  let status: ProviderConnectionStatus = 'starting';
  addProvider('started').registerKubernetesProviderConnection({
    name: 'cluster',
    endpoint: { apiURL: 'https://cluster' },
    status: () => status,
  });
  await vi.waitFor(() => expect(last()).toMatchObject({ text: 'Starting up...' }));
  status = 'started';
  // No event announces the new status, so it has to be noticed as time passes. The text then is
  // 'Some systems are stopped' even though the cluster runs, because only started container
  // engines make the summary healthy.
  vi.advanceTimersByTime(2000);
  await vi.waitFor(() => expect(last()).toMatchObject({ text: 'Some systems are stopped' }));
});
