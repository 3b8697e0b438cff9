/*
 * Checks which engine `kind` is led to, with connections that differ in name, socket and settings.
 */
import { type ContainerProviderConnection, configuration } from '@velkor-desktop/api';
import { startFakeApi } from '@velkor-desktop/api/testing';
import { expect, test } from 'vitest';
import { getKindEnvironment } from './getKindEnvironment.ts';

test('leads kind to the engine that has the cluster, not to the default one', async () => {
  startFakeApi();
  // The socket path follows from the name, so `c` has /run/c.sock and a result can be traced to
  // its connection.
  const connect = (name: string, vmType?: string): ContainerProviderConnection => ({
    name,
    type: 'velkor',
    vmType,
    status: () => 'started',
    endpoint: { socketPath: `/run/${name}.sock` },
  });
  const [plain, rootful] = [connect('a', 'wsl'), connect('b', 'wsl')];
  // The setting is stored for this one connection, before the engines are compared, so `plain`
  // stays without it.
  await configuration.getConfiguration('velkor', rootful).update('machine.rootful', true);
  const chosen = (engine: ContainerProviderConnection) =>
    getKindEnvironment('velkor', engine).CONTAINER_CONNECTION;
  expect([plain, rootful, connect('Velkor')].map(chosen)).toEqual(['a', 'b-root', undefined]);
  expect(getKindEnvironment('docker', connect('c'))).toMatchObject({ DOCKER_HOST: 'unix:///run/c.sock' });
});
