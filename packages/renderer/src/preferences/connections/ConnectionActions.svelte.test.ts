/*
 * Drives `ConnectionActions` through restarts, with a writable store in place of the app's
 * providers and with faked calls on `window`. `say` replaces the store's list by one connection in
 * the given status, and `state` looks up what the actions report for it, so each test decides in
 * which order the calls and the status reports arrive.
 */
import '../../testing/fakePage.ts';
import type { ProviderConnectionStatus } from '@velkor-desktop/core-api/provider-connection-info';
import { get, writable } from 'svelte/store';
import { expect, test, vi } from 'vitest';
import { page } from '../../testing/fakePage.ts';
import { containerConnectionInfo, providerInfo } from '../../testing/providerRecords.ts';
import { ConnectionActions, connectionStatusKey } from './ConnectionActions.ts';

function setUp() {
  const connection = containerConnectionInfo();
  const withStatus = (status: ProviderConnectionStatus) =>
    providerInfo({ containerConnections: [{ ...connection, status }] });
  const providers = writable([withStatus('started')]);
  const actions = new ConnectionActions(providers);
  const provider = withStatus('started');
  return {
    actions,
    connection,
    provider,
    say: (status: ProviderConnectionStatus) => providers.set([withStatus(status)]),
    state: () => get(actions.states).get(connectionStatusKey(provider, connection)),
  };
}

test.each<[string, ProviderConnectionStatus[]]>([
  ['before the stop has ended', ['stopping', 'stopped']],
  ['only afterwards', []],
])('a restart starts what says %s that it has stopped', async (_when, saidEarly) => {
  const { actions, connection, provider, say, state } = setUp();
  page.answer({
    getProviderInfos: async () => [],
    stopProviderConnectionLifecycle: async () => saidEarly.forEach(say),
    startProviderConnectionLifecycle: async () => {},
  });
  const restart = actions.restart(provider, connection);
  await vi.waitFor(() => expect(window.stopProviderConnectionLifecycle).toHaveBeenCalledOnce());
  // The stop has been called but the store still says 'started', so the restart has to wait.
  // 'stopping' counts as running too; 'stopped' lets the start go ahead.
  if (saidEarly.length === 0) {
    say('stopping');
    expect(window.startProviderConnectionLifecycle).not.toHaveBeenCalled();
    expect(state()).toEqual({ action: 'restart', inProgress: true });
    say('stopped');
  }
  await restart;
  expect(window.startProviderConnectionLifecycle).toHaveBeenCalledOnce();
  // The restart ended while the store said 'stopped', so 'started' is a change and clears the
  // state.
  say('started');
  expect(state()).toBeUndefined();
});

test('a failure is told until the connection changes, and starts nothing', async () => {
  const errors = vi.spyOn(console, 'error').mockImplementation(() => {});
  const { actions, connection, provider, say, state } = setUp();
  page.answer({
    getProviderInfos: async () => [],
    stopProviderConnectionLifecycle: () => Promise.reject(new Error('busy')),
  });
  await actions.restart(provider, connection);
  // The failure was recorded at 'started', so hearing 'started' again is no change and keeps it.
  // The 'stopped' further down differs and drops it.
  say('started');
  expect(state()).toMatchObject({ action: 'restart', inProgress: false, error: 'busy' });
  // The same name with another socket gives another key, so the failure isn't told of this one.
  const namesake = { ...connection, endpoint: { socketPath: '/other.sock' } };
  expect(get(actions.states).get(connectionStatusKey(provider, namesake))).toBeUndefined();
  say('stopped');
  expect(state()).toBeUndefined();
  expect(window.startProviderConnectionLifecycle).not.toHaveBeenCalled();
  errors.mockRestore();
});
