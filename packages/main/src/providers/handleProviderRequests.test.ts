import type { ContainerProviderConnection } from '@velkor-desktop/api';
import { providerConnections } from '@velkor-desktop/core-api/bridge/providerConnections';
import { providers } from '@velkor-desktop/core-api/bridge/providers';
import { RecordingShell } from '@velkor-desktop/shell/testing/RecordingShell';
import { expect, test, vi } from 'vitest';
import { PageRequests } from '../ipc/PageRequests.ts';
import { PageStreams } from '../ipc/PageStreams.ts';
import { CancellationTokenRegistry } from '../tasks/CancellationTokenRegistry.ts';
import { TaskConnectionHelper } from '../tasks/TaskConnectionHelper.ts';
import { createTestProvider } from '../testing/createTestProvider.ts';
import { createTestTaskManager } from '../testing/createTestTaskManager.ts';
import { handleProviderConnectionRequests } from './handleProviderConnectionRequests.ts';
import { handleProviderRequests } from './handleProviderRequests.ts';

async function createPage() {
  const { registry, provider } = await createTestProvider();
  const { taskManager } = await createTestTaskManager();
  const shell = new RecordingShell();
  const page = shell.windows.create({}).webContents;
  const tokens = new CancellationTokenRegistry();
  const tasks = new TaskConnectionHelper(tokens, taskManager);
  const requests = new PageRequests(shell.messages, () => true);
  const streams = new PageStreams(requests, (...message) => page.send(...message));
  const navigation = {
    navigateToResources: vi.fn(),
    navigateToProviderTask: vi.fn(),
    navigateToProviderConnection: vi.fn(),
  };
  handleProviderRequests(requests, registry, tokens, streams);
  handleProviderConnectionRequests(requests, registry, tasks, navigation, streams);
  const ask = (channel: string, ...args: unknown[]) => shell.messages.invoke(page, channel, ...args);
  return { registry, provider, taskManager, navigation, page, ask, tokens };
}

test('what an extension gets wrong hides no provider from the page', async () => {
  const { provider, ask } = await createPage();
  const check = { name: 'Socket', status: true, run: () => {} };
  provider.updateDetectionChecks([check]);
  const connection: ContainerProviderConnection = {
    name: 'a',
    type: 'docker',
    endpoint: { socketPath: '/a.sock' },
    status: () => 'started',
  };
  // As plain JavaScript may leave it out.
  Reflect.deleteProperty(connection, 'endpoint');
  expect(() => provider.registerContainerProviderConnection(connection)).toThrow(
    'without an endpoint.socketPath',
  );
  const silent = { ...connection, endpoint: { socketPath: '/a.sock' } };
  Reflect.deleteProperty(silent, 'status');
  expect(() => provider.registerContainerProviderConnection(silent)).toThrow('without a status function');
  const reply = structuredClone(await ask(providers.channel('getProviderInfos')));
  expect(reply).toMatchObject({
    result: [{ detectionChecks: [{ name: 'Socket', status: true }], containerConnections: [] }],
  });
});

test('the page reads the log of a provider; only the newest reader gets it', async () => {
  const { registry, provider, page, ask } = await createPage();
  const lifecycle = { start: async () => {}, stop: async () => {}, status: () => 'started' as const };
  provider.registerLifecycle(lifecycle);
  const { log } = registry.lifecycles.getMatchingLifecycleContext('0');
  log.log('early');
  await ask(providers.channel('startReceiveLogs'), '0', 1, undefined);
  await ask(providers.channel('startReceiveLogs'), '0', 2, undefined);
  log.error('late', 7);
  await ask(providers.channel('stopReceiveLogs'), '0', undefined);
  log.log('unheard');
  const [data, end] = [
    'provider-registry:startReceiveLogs-onData',
    'provider-registry:startReceiveLogs-onEnd',
  ];
  expect(page.sent).toEqual([
    [data, 1, 'log', ['early']],
    [end, 1],
    [data, 2, 'log', ['early']],
    [data, 2, 'error', ['late', 7]],
    [end, 2],
  ]);
});

test('the page can leave the log of a connection that is gone', async () => {
  const { registry, provider, page, ask } = await createPage();
  const registration = provider.registerContainerProviderConnection({
    name: 'a',
    type: 'docker',
    endpoint: { socketPath: '/a.sock' },
    lifecycle: {},
    status: () => 'started',
  });
  const connection = registry.getProviderInfos()[0]?.containerConnections[0];
  await ask(providers.channel('startReceiveLogs'), '0', 1, connection);
  registration.dispose();
  expect(await ask(providers.channel('stopReceiveLogs'), '0', connection)).not.toHaveProperty('error');
  expect(page.sent).toContainEqual(['provider-registry:startReceiveLogs-onEnd', 1]);
});

test('the page follows checks, a status and a cleanup', async () => {
  const { provider, page, ask, tokens } = await createPage();
  const preflightChecks = () => [{ title: 'Space', execute: async () => ({ successful: true }) }];
  provider.registerInstallation({ preflightChecks, install: async () => {} });
  const cancelled = vi.fn();
  provider.registerCleanup({
    getActions: async () => [
      { name: 'files', execute: async ({ token }) => cancelled(token?.isCancellationRequested) },
    ],
  });
  const tokenId = tokens.createCancellationTokenSource();
  tokens.getCancellationTokenSource(tokenId)?.cancel();

  await expect(ask(providers.channel('runInstallPreflightChecks'), '0', 3)).resolves.toEqual({
    result: true,
  });
  await ask(providers.channel('onDidUpdateProviderStatus'), '0', 4);
  provider.updateStatus('ready');
  provider.dispose();
  await ask(providers.channel('cleanupProviders'), [], 5, tokenId);
  expect(page.sent).toMatchObject([
    ['provider-registry:installPreflightChecksUpdate', 3, { type: 'start', status: { name: 'Space' } }],
    ['provider-registry:installPreflightChecksUpdate', 3, { type: 'stop', status: { successful: true } }],
    ['provider-registry:onDidUpdateProviderStatus-onData', 4, { internalId: '0', status: 'ready' }],
    ['provider-registry:onDidUpdateProviderStatus-onEnd', 4],
    ['provider-registry:cleanup-onData', 5, 'log', ['executing action files']],
  ]);
  expect(cancelled).toHaveBeenCalledExactlyOnceWith(true);
});

test('what the page does to a connection is a task, which leads to it', async () => {
  const { registry, provider, taskManager, navigation, page, ask } = await createPage();
  const failure = vi.spyOn(console, 'error').mockReturnValue();
  provider.registerContainerProviderConnection({
    name: 'engine',
    type: 'docker',
    endpoint: { socketPath: '/engine.sock' },
    status: () => 'started',
    lifecycle: {
      start: async (_context, logger) => logger?.log('booting'),
      stop: () => Promise.reject(new Error('busy')),
    },
  });
  const info = registry.getProviderInfo('0')?.containerConnections[0];
  await ask(providerConnections.channel('startProviderConnectionLifecycle'), '0', info, 1);
  await expect(
    ask(providerConnections.channel('stopProviderConnectionLifecycle'), '0', info, 2),
  ).resolves.toMatchObject({ error: { message: 'busy' } });
  await ask(providerConnections.channel('createContainerProviderConnection'), '9', {}, 3, undefined, 12);

  const channel = 'provider-registry:taskConnection-onData';
  expect(page.sent).toEqual([
    [channel, 1, 'log', ['booting']],
    [channel, 1, 'finish'],
    [channel, 2, 'error', [expect.any(Error)]],
    [channel, 2, 'finish'],
    [channel, 3, 'error', [expect.any(Error)]],
    [channel, 3, 'finish'],
  ]);
  const [started, stopped, created] = ['task-1', 'task-2', 'task-3'].map(id => taskManager.getTask(id));
  expect(started).toMatchObject({ name: 'Starting engine', status: 'success' });
  expect(started?.action?.name).toBe('Go to task >');
  expect(stopped?.error).toBe('Something went wrong while stopping container provider: Error: busy');
  expect(created).toMatchObject({ name: 'Creating Container provider', status: 'failure' });
  await taskManager.execute('task-1');
  expect(navigation.navigateToProviderConnection).toHaveBeenCalledWith('0', info);
  await taskManager.execute('task-3');
  expect(navigation.navigateToProviderTask).toHaveBeenCalledWith('9', 12);
  failure.mockRestore();
});
