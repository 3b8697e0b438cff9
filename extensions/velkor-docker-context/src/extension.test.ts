/*
 * Runs the extension with a fake API and a Docker extension that keeps its contexts in a map. The
 * tests change an engine's status or dispose of its registration, and then wait for the map to
 * change, because the synchronizer works behind the events.
 */
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import type { ContainerProviderConnection, ProviderConnectionStatus } from '@velkor-desktop/api';
import { type FakeApiOptions, startFakeApi } from '@velkor-desktop/api/testing';
import { provider } from '@velkor-desktop/api/testing/module';
import type { DockerExtensionApi } from '@velkor-desktop/docker-extension-api';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { eventually } from '@velkor-desktop/testing/eventually';
import { startSocketServer } from '@velkor-desktop/testing/startSocketServer';
import { expect, test, vi } from 'vitest';
import { activate } from './extension.ts';

/** Starts the extension beside one that keeps contexts in memory: the hosts by the contexts' names. */
async function setUp(
  platform: FakeApiOptions['platform'],
  connections: ContainerProviderConnection[],
  contexts = new Map<string, string | undefined>(),
) {
  const fake = startFakeApi({ platform });
  const descriptions = new Map<string, string>();
  const exports: DockerExtensionApi = {
    // Contexts that a test brings along have no entry in `descriptions`. They are described as
    // `Mine`, which isOwnDescription refuses, and so count as the user's.
    listContexts: async () =>
      Array.from(contexts, ([name, host]) => ({
        name,
        metadata: { description: descriptions.get(name) ?? 'Mine' },
        endpoints: { docker: { host } },
        isCurrentContext: false,
      })),
    // Replaces a context of the same name, so that a takeover shows as a new host under the old
    // name.
    createContext: async ({ name, endpoints, metadata }) => {
      contexts.set(name, endpoints.docker.host);
      descriptions.set(name, metadata.description);
    },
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
  // Registered before the extension starts, so that it is init that finds these engines, and not
  // an event.
  const registrations = connections.map(connection => owner.registerContainerProviderConnection(connection));
  await activate(fake.context);
  return { fake, contexts, registrations };
}

function createConnection(name: string, socketPath: string, type: 'docker' | 'velkor' = 'velkor') {
  const connection = {
    name,
    type,
    endpoint: { socketPath },
    current: 'started' as ProviderConnectionStatus,
    // Reads `current` at each call: a test stops an engine by assigning to it.
    status: () => connection.current,
  };
  return connection;
}

// The host follows from the path and not from the platform: a named pipe becomes `npipe:`, while
// `/two.sock` stays a Unix socket on Windows as well. The name `velkor-two` doesn't get its prefix
// twice.
test.each([
  ['linux', '/one.sock', { 'velkor-one': 'unix:///one.sock', 'velkor-two': 'unix:///two.sock' }],
  ['win32', '\\\\.\\pipe\\one', { 'velkor-one': 'npipe:////./pipe/one', 'velkor-two': 'unix:///two.sock' }],
] as const)('each running engine has a context on %s', async (platform, socketPath, expected) => {
  const one = createConnection('one', socketPath);
  // Of the type that contexts lead to, and so without a context in what is expected.
  const docker = createConnection('docker', '/docker.sock', 'docker');
  const { fake, contexts } = await setUp(platform, [
    one,
    createConnection('velkor-two', '/two.sock'),
    docker,
  ]);
  await eventually(() => expect(Object.fromEntries(contexts)).toEqual(expected));
  // Has to change before the event is fired: the synchronizer asks the connection for its status,
  // and ignores the one in the event.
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
  // Both engines write to `velkor`, one after the other, and the host of the second remains.
  await eventually(() => expect([...contexts]).toEqual([['velkor', 'unix:///two.sock']]));
  // When the second stops, the first is its heir and its socket takes the place of the other. When
  // the first stops as well, no heir is left, and the context goes.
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

test('the context of an engine goes with its connection, unless the engine stays or the application ends', async () => {
  const socketPath = join(await createTemporaryFolder(), 'engine.sock');
  // Answers every request, and so the ping, too. Nobody listens at the other two sockets.
  await startSocketServer(socketPath, (_request, response) => response.end());
  // The last connection has the socket of the first. If it counted as an engine, `/gone.sock`
  // would still be registered, and the context of `gone` would stay.
  const { fake, contexts, registrations } = await setUp('linux', [
    createConnection('gone', '/gone.sock'),
    createConnection('running', socketPath),
    createConnection('other', '/other.sock'),
    // As the Docker extension makes one of the first context.
    createConnection('velkor-gone', '/gone.sock', 'docker'),
  ]);
  await eventually(() => expect(contexts.size).toBe(3));
  const left = ['velkor-running', 'velkor-other'];
  // Both connections go, but only the context of `gone` does: the engine of `running` still
  // answers.
  for (const registration of registrations.slice(0, 2)) registration.dispose();
  await eventually(() => expect([...contexts.keys()]).toEqual(left));
  // The extension ends right behind this, before a ping could have been answered. The synchronizer
  // has then forgotten the engine, and its context stays.
  registrations[2]?.dispose();
  for (const subscription of fake.context.subscriptions) subscription.dispose();
  // Nothing is meant to change, so there is no event to wait for: `eventually` would succeed at
  // once, before a wrong removal could show.
  await sleep(50);
  expect([...contexts.keys()]).toEqual(left);
});

test('a context that the user has under the same name is neither overwritten nor removed', async () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  // The engine `box` would get a context of just this name.
  const own = new Map([['velkor-box', 'ssh://user@box']]);
  const { contexts, registrations } = await setUp('linux', [createConnection('box', '/box.sock')], own);
  // The first warning comes from the refused creation, the second from the refused removal after
  // the connection has gone.
  await eventually(() => expect(warn).toHaveBeenCalledTimes(1));
  registrations[0]?.dispose();
  await eventually(() => expect(warn).toHaveBeenCalledTimes(2));
  expect([...contexts]).toEqual([['velkor-box', 'ssh://user@box']]);
  warn.mockRestore();
});

test('does not start without the Docker extension', async () => {
  // The fake API has no other extension here, as setUp isn't used.
  await expect(activate(startFakeApi().context)).rejects.toThrow('Docker extension not found');
});
