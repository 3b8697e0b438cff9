import type { ContainerProviderConnection } from '@velkor-desktop/api';
import { DockerEngine } from '@velkor-desktop/testing/DockerEngine';
import { expect, onTestFinished, test, vi } from 'vitest';
import { createTestConfigurationRegistry } from '../testing/createTestConfigurationRegistry.ts';
import { createTestContainerRegistry } from '../testing/createTestContainerRegistry.ts';
import { BufferedLogger } from './BufferedLogger.ts';
import { ProviderRegistry } from './ProviderRegistry.ts';

test('an engine that the user starts is announced when its containers can be listed, and stops with its connection', async () => {
  const { registry: engines, apiSender } = await createTestContainerRegistry();
  const telemetry = { track: () => {}, aggregateTrack: () => {} };
  const registry = new ProviderRegistry(
    apiSender,
    engines,
    telemetry,
    await createTestConfigurationRegistry(),
  );
  onTestFinished(() => registry.dispose());
  const docker = await DockerEngine.create();
  onTestFinished(() => docker.dispose());

  let isRunning = false;
  const connection: ContainerProviderConnection = {
    name: 'engine',
    type: 'docker',
    endpoint: { socketPath: docker.socketPath },
    status: () => (isRunning ? 'started' : 'stopped'),
    lifecycle: {
      start: async () => {
        await docker.start();
        isRunning = true;
      },
      stop: async () => {
        await docker.kill();
        isRunning = false;
      },
    },
  };
  const provider = registry.createProvider('me.x', 'X', { id: 'x', name: 'X', status: 'installed' });
  provider.registerContainerProviderConnection(connection);
  const started = vi.fn(() => engines.connections.getMatchingEngine('x.engine').listContainers());
  registry.onDidUpdateContainerConnection(({ connection: updated, status }) => {
    // The connection's own report can come earlier.
    if (status === 'started' && updated !== connection) started();
  });

  const logger = new BufferedLogger();
  await registry.connectionOperations.startProviderConnection('0', connection, logger);
  await vi.waitFor(() => expect(started).toHaveBeenCalledOnce());
  await expect(started.mock.results[0]?.value).resolves.toEqual([]);
  await registry.connectionOperations.stopProviderConnection('0', connection, logger);
  expect(engines.connections.isApiAttached('x.engine')).toBe(false);
});
