import type { ContainerProviderConnection, ProviderConnectionStatus } from '@velkor-desktop/api';
import { type FakeApiOptions, startFakeApi } from '@velkor-desktop/api/testing';
import { provider } from '@velkor-desktop/api/testing/module';
import type { DockerExtensionApi } from '@velkor-desktop/docker-extension-api';
import { eventually } from '@velkor-desktop/testing/eventually';
import { expect, test } from 'vitest';
import { activate } from './extension.ts';

/** Starts the extension beside one that keeps contexts in memory: the hosts by the contexts' names. */
async function setUp(platform: FakeApiOptions['platform'], connections: ContainerProviderConnection[]) {
  const fake = startFakeApi({ platform });
  const contexts = new Map<string, string | undefined>();
  const exports: DockerExtensionApi = {
    createContext: async ({ name, endpoints }) => void contexts.set(name, endpoints.docker.host),
    removeContext: async name => void contexts.delete(name),
  };
  const { extensionUri } = fake.context;
  fake.extensions.push({
    id: 'velkor-desktop.docker',
    exports,
    extensionUri,
    extensionPath: extensionUri.fsPath,
    packageJSON: {},
  });
  const owner = provider.createProvider({ id: 'velkor', name: 'Velkor', status: 'ready' });
  for (const connection of connections) owner.registerContainerProviderConnection(connection);
  await activate(fake.context);
  return { fake, contexts };
}

function createConnection(name: string, socketPath: string, type: 'docker' | 'velkor' = 'velkor') {
  const connection = {
    name,
    type,
    endpoint: { socketPath },
    current: 'started' as ProviderConnectionStatus,
    status: () => connection.current,
  };
  return connection;
}

test.each([
  ['linux', '/one.sock', { 'velkor-one': 'unix:///one.sock', 'velkor-two': 'unix:///two.sock' }],
  ['win32', '\\\\.\\pipe\\one', { 'velkor-one': 'npipe:////./pipe/one', 'velkor-two': 'unix:///two.sock' }],
] as const)('each running engine has a context on %s', async (platform, socketPath, expected) => {
  const one = createConnection('one', socketPath);
  const docker = createConnection('docker', '/docker.sock', 'docker');
  const { fake, contexts } = await setUp(platform, [
    one,
    createConnection('velkor-two', '/two.sock'),
    docker,
  ]);
  await eventually(() => expect(Object.fromEntries(contexts)).toEqual(expected));
  one.current = 'stopped';
  fake.fire('provider.onDidUpdateContainerConnection', {
    providerId: 'velkor',
    connection: one,
    status: 'stopped',
  });
  await eventually(() => expect([...contexts.keys()]).toEqual(['velkor-two']));
});

test('on macOS the engine that still runs takes over the context that all share', async () => {
  const one = createConnection('one', '/one.sock');
  const two = createConnection('two', '/two.sock');
  const { fake, contexts } = await setUp('darwin', [one, two]);
  await eventually(() => expect([...contexts]).toEqual([['velkor', 'unix:///two.sock']]));
  for (const [connection, left] of [
    [two, [['velkor', 'unix:///one.sock']]],
    [one, []],
  ] as const) {
    connection.current = 'stopped';
    fake.fire('provider.onDidUpdateContainerConnection', {
      providerId: 'velkor',
      connection,
      status: 'stopped',
    });
    await eventually(() => expect([...contexts]).toEqual(left));
  }
});

test('does not start without the Docker extension', async () => {
  await expect(activate(startFakeApi().context)).rejects.toThrow('Docker extension not found');
});
