/*
 * Runs the monitor against sockets and context files in a temporary folder, with a fake extension
 * API that keeps what is registered and shown. All tests but the last call `updateProvider`
 * themselves, so that one call is one pass; the last one lets the loop run. Between passes a test
 * changes an engine, a link or a context, and then compares the connections, the provider or the
 * notifications. The monitor remembers sockets, engine ids and silent pings from pass to pass, so
 * the order and the number of passes within a test matter.
 */
import { execFileSync } from 'node:child_process';
import { chmod, chown, rm, symlink } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import system from 'node:process';
import { setTimeout as sleep } from 'node:timers/promises';
import { process, provider as providers } from '@velkor-desktop/api';
import { type FakeApiOptions, startFakeApi } from '@velkor-desktop/api/testing';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { eventually } from '@velkor-desktop/testing/eventually';
import { startDockerEngine } from '@velkor-desktop/testing/startDockerEngine';
import { startSocketServer } from '@velkor-desktop/testing/startSocketServer';
import { expect, onTestFinished, test, vi } from 'vitest';
import { DockerConfig } from './DockerConfig.ts';
import { DockerContextHandler } from './DockerContextHandler.ts';
import { DockerDaemonMonitor } from './DockerDaemonMonitor.ts';
import { createDockerCli } from './testing/createDockerCli.ts';

/**
 * Serves as user id and as group id, for files and for the test process itself.
 */
const NOBODY = 65534;

/** The default context doesn't lead to an engine of this machine here. */
class TestContexts extends DockerContextHandler {
  defaultHost = 'ssh://nowhere';

  /**
   * The handler puts the default context first, so replacing the endpoint of the first entry
   * leaves the stored contexts as they are.
   */
  protected override async getContexts() {
    const [first, ...stored] = await super.getContexts();
    return first ? [{ ...first, endpoints: { docker: { host: this.defaultHost } } }, ...stored] : [];
  }
}

/**
 * Gives each test its own folder, API and monitor. The replaced `process.exec` answers whatever
 * command it gets with version 24.0.0, so the version doesn't depend on the machine.
 */
async function setUp(platform?: FakeApiOptions['platform']) {
  const folder = await createTemporaryFolder();
  const configFolder = join(folder, 'config');
  const api = startFakeApi({ platform, configuration: { 'docker.config': configFolder } });
  process.exec = async command => ({ command, stdout: 'Docker version 24.0.0, build 98fdcd7', stderr: '' });
  const contexts = new TestContexts(new DockerConfig());
  return {
    api,
    contexts,
    monitor: new DockerDaemonMonitor(api.context, contexts),
    docker: createDockerCli(configFolder),
    socketPath: (name: string) => join(folder, `${name}.sock`),
    // Writes the context's file without the CLI. The folder is derived from the name, so a second
    // call with the same name overwrites the first, which is how tests make a context lead
    // elsewhere.
    setContext: (name: string, host: string) =>
      contexts.createContext({ name, metadata: { description: '' }, endpoints: { docker: { host } } }),
    // Calls `status()` at the moment of reading, so the result holds the present status and not
    // the one at registration.
    connections: () =>
      api.providers.flatMap(({ containerConnections }) =>
        containerConnections.map(({ name, endpoint, status }) => [name, endpoint.socketPath, status()]),
      ),
  };
}

/** Answers the pings of the given paths. */
function startEngine(socketPath: string, paths: string[]): Promise<void> {
  // The array is searched at each request. A test that keeps it can thus push or pop a path to
  // change what a running engine answers.
  return startSocketServer(socketPath, ({ url = '' }, response) => {
    response.writeHead(paths.includes(url) ? 200 : 404).end();
  });
}

test('follows the engine behind a context', async () => {
  const { api, contexts, monitor, docker, socketPath, connections } = await setUp();
  const engine = await startDockerEngine();
  onTestFinished(() => engine.dispose());
  contexts.defaultHost = `unix://${engine.socketPath}`;
  // Nobody listens on the socket of `off`, and `remote` has a scheme that the monitor doesn't
  // take. Neither may show up in the connections that are compared below.
  await docker('context', 'create', 'off', '--docker', `host=unix://${socketPath('off')}`);
  await docker('context', 'create', 'remote', '--docker', 'host=tcp://127.0.0.1:1');

  // Makes exactly one pass, so the number of calls in a row tells how many pings an engine has
  // missed.
  const expectStatus = async (status: string) => {
    await monitor.updateProvider();
    expect(api.providers[0]?.status).toBe(status);
    expect(connections()).toEqual([['default', engine.socketPath, status]]);
  };
  await expectStatus('started');
  const [provider] = api.providers;
  // A copy, so that the comparison at the end doesn't look at the provider's own, possibly
  // changed, array.
  const registered = [...(provider?.containerConnections ?? [])];
  expect(provider).toMatchObject({ id: 'docker', name: 'Docker', version: '24.0.0' });
  expect(registered).toMatchObject([{ displayName: 'Docker', type: 'docker' }]);

  // A dead engine fails the ping with something other than a timeout, so a single pass is enough
  // for `stopped`.
  await engine.kill();
  await expectStatus('stopped');
  await engine.start();
  await expectStatus('started');

  // A busy moment isn't the end.
  await engine.freeze();
  // The first timeout is forgiven, because the socket has a connection and wasn't silent before.
  // The second finds the path among the silent ones and gives `stopped`, and the third must not be
  // taken for a first one again.
  await expectStatus('started');
  await expectStatus('stopped');
  await expectStatus('stopped');
  await engine.unfreeze();
  await expectStatus('started');
  // Through all these changes the status alone has changed; the connection was not registered
  // anew.
  expect(provider?.containerConnections).toEqual(registered);
});

test('shows an engine once, as the first context that leads to it', async () => {
  const { contexts, monitor, docker, socketPath, connections } = await setUp();
  await startEngine(socketPath('engine'), ['/_ping']);
  await startEngine(socketPath('other'), ['/_ping']);
  // Both paths resolve to the same real path, which is what identifies an engine outside Windows.
  await symlink(socketPath('engine'), socketPath('link'));
  contexts.defaultHost = `unix://${socketPath('engine')}`;
  for (const name of ['link', 'other']) {
    await docker('context', 'create', name, '--docker', `host=unix://${socketPath(name)}`);
  }
  const first = ['default', socketPath('engine'), 'started'];
  const other = ['other', socketPath('other'), 'started'];
  await monitor.updateProvider();
  expect(connections()).toEqual([first, other]);

  // The default context no longer leads to the engine, so `link` becomes the first that does. It
  // is registered with its own path and not with the resolved one. The connection of `other` goes
  // because its context is gone.
  contexts.defaultHost = 'ssh://nowhere';
  await docker('context', 'rm', 'other');
  await monitor.updateProvider();
  expect(connections()).toEqual([['link', socketPath('link'), 'started']]);

  // The default context is listed first again, but contexts that have a connection are sorted
  // ahead of it, so `link` keeps the engine.
  contexts.defaultHost = `unix://${socketPath('engine')}`;
  await monitor.updateProvider();
  expect(connections()).toEqual([['link', socketPath('link'), 'started']]);
});

test('shows an engine once on Windows, where it can have two pipes', async () => {
  const { contexts, monitor, setContext, socketPath, connections } = await setUp('win32');
  // Maps each socket to the engine id it reports: `first` and `second` are two ways to engine
  // `one`.
  const engines = { first: 'one', second: 'one', other: 'two' };
  for (const [name, ID] of Object.entries(engines)) {
    await startSocketServer(socketPath(name), ({ url }, response) => {
      // The 404 marks the engine as not being a Velkor one; any other request gets the id, the
      // ping included.
      response.writeHead(url === '/libvelkor/_ping' ? 404 : 200).end(JSON.stringify({ ID }));
    });
    // The scheme is merely cut off, so an ordinary socket path can stand in for a pipe. `first`
    // needs no stored context, since the default one leads to it.
    if (name !== 'first') await setContext(name, `npipe://${socketPath(name)}`);
  }
  contexts.defaultHost = `npipe://${socketPath('first')}`;
  // The second pass takes the ids from the monitor's memory instead of asking, and must come to
  // the same result.
  for (let pass = 0; pass < 2; pass++) {
    await monitor.updateProvider();
    expect(connections()).toEqual([
      ['default', socketPath('first'), 'started'],
      ['other', socketPath('other'), 'started'],
    ]);
  }
});

test.each([
  ['linux', '"docker"'],
  ['win32', '"docker-users"'],
  ['darwin', 'your own account'],
] as const)(
  'on %s says which engine the user may not reach who has no other, until that is mended',
  async (platform, advice) => {
    const { api, monitor, setContext, socketPath, connections } = await setUp(platform);
    const socket = socketPath('engine');
    await startEngine(socket, ['/_ping']);
    await setContext('mine', `unix://${socket}`);
    // Nothing is closed to root.
    if (system.geteuid?.() === 0) {
      // Has to happen before the user id changes, while the process still may do it. It covers the
      // configuration too, whose folders are open to their owner only and must stay readable for
      // the monitor.
      execFileSync('chown', ['-R', String(NOBODY), dirname(socket)]);
      system.seteuid?.(NOBODY);
      onTestFinished(() => system.seteuid?.(0));
    }

    await chmod(socket, 0);
    // While another provider has a running connection, the closed socket is no reason to disturb
    // the user.
    const otherProvider = providers.createProvider({ id: 'other', name: 'Other', status: 'ready' });
    const startOther = () =>
      otherProvider.registerContainerProviderConnection({
        name: 'other',
        type: 'velkor',
        endpoint: { socketPath: '/other' },
        status: () => 'started',
      });
    const other = startOther();
    for (let pass = 0; pass < 2; pass++) await monitor.updateProvider();
    expect(api.notifications).toEqual([]);
    other.dispose();
    // Two passes, but one notification: the second must not show it again.
    for (let pass = 0; pass < 2; pass++) await monitor.updateProvider();
    const [notified] = api.callsOf('window.showNotification');
    expect(notified).toMatchObject([{ body: expect.stringMatching(`${socket}.*${advice}`) }]);
    expect(api.callsOf('window.showNotification')).toHaveLength(1);
    expect(connections()).toEqual([]);
    // A connection elsewhere withdraws the notification, and losing that connection brings it
    // back.
    const another = startOther();
    await monitor.updateProvider();
    expect(api.notifications).toEqual([]);
    another.dispose();
    await monitor.updateProvider();
    expect(api.notifications).toHaveLength(1);

    // Now the ping gets an answer, which makes the monitor forget the closed socket and register
    // the connection.
    await chmod(socket, 0o777);
    await monitor.updateProvider();
    expect(api.notifications).toEqual([]);
    expect(connections()).toEqual([['mine', socket, 'started']]);
  },
);

// Only root can give a socket away.
test.runIf(system.geteuid?.() === 0)(
  'says why it leaves out an engine that could be another user’s, until its context leads elsewhere',
  async () => {
    const { api, monitor, setContext, socketPath, connections } = await setUp();
    for (const name of ['mine', 'strange']) await startEngine(socketPath(name), ['/_ping']);
    await setContext('mine', `unix://${socketPath('mine')}`);
    await setContext('work', `unix://${socketPath('strange')}`);
    // Everyone may create files in this folder, so the owner of a socket tells whose engine it
    // could be. `mine` lies in the same folder but belongs to the user of the test, and is shown.
    await chmod(dirname(socketPath('strange')), 0o1777);
    await chown(socketPath('strange'), NOBODY, NOBODY);
    for (let pass = 0; pass < 2; pass++) await monitor.updateProvider();
    const mine = ['mine', socketPath('mine'), 'started'];
    expect(connections()).toEqual([mine]);
    expect(api.notifications).toMatchObject([{ body: expect.stringContaining(socketPath('strange')) }]);

    // The old socket stays as it is. Its notification goes because no context leads to it any
    // more, and the monitor retains only the paths of present contexts.
    await startEngine(socketPath('new'), ['/_ping']);
    await setContext('work', `unix://${socketPath('new')}`);
    await monitor.updateProvider();
    expect(connections()).toEqual([mine, ['work', socketPath('new'), 'started']]);
    expect(api.notifications).toEqual([]);
  },
);

test('leaves Velkor engines out', async () => {
  const { api, monitor, setContext, socketPath, connections } = await setUp();
  const enginePaths = ['/_ping', '/libvelkor/_ping'];
  await startEngine(socketPath('velkor'), enginePaths);
  await setContext('velkor', `unix://${socketPath('velkor')}`);
  await monitor.updateProvider();
  // The provider is created along with the first connection, so without one there is none at all.
  expect(api.providers).toEqual([]);

  // Takes away `/libvelkor/_ping`, the last entry, so the same socket now looks like a plain
  // Docker engine.
  enginePaths.pop();
  await monitor.updateProvider();
  expect(connections()).toEqual([['velkor', socketPath('velkor'), 'started']]);

  // An existing connection is given up once the engine answers as Velkor.
  enginePaths.push('/libvelkor/_ping');
  await monitor.updateProvider();
  expect(connections()).toEqual([]);
});

test('connects anew when a link leads to another engine', async () => {
  const { api, monitor, setContext, socketPath, connections } = await setUp();
  for (const name of ['old', 'new']) await startEngine(socketPath(name), ['/_ping']);
  await symlink(socketPath('old'), socketPath('link'));
  await setContext('mine', `unix://${socketPath('link')}`);
  // Returns the registered object itself, so that `toBe` can tell a kept connection from a new one
  // with equal contents.
  const connect = async () => {
    await monitor.updateProvider();
    expect(connections()).toEqual([['mine', socketPath('link'), 'started']]);
    return api.providers[0]?.containerConnections[0];
  };
  const first = await connect();
  expect(await connect()).toBe(first);
  // The context's path stays the same; what differs is the real path behind it, which the monitor
  // has kept from the last pass.
  await rm(socketPath('link'));
  await symlink(socketPath('new'), socketPath('link'));
  expect(await connect()).not.toBe(first);
});

test('connects anew on Windows when another engine has the pipe, but not when one says late which it is', async () => {
  const { api, monitor, setContext, socketPath } = await setUp('win32');
  // Shared with the server below, which sends it as its answer. An undefined `ID` is left out of
  // the JSON, as from an engine that doesn't say which it is.
  const engine: { ID?: string; isOff?: boolean } = {};
  await startSocketServer(socketPath('engine'), ({ url, socket }, response) => {
    if (engine.isOff) socket.destroy();
    else response.writeHead(url === '/libvelkor/_ping' ? 404 : 200).end(JSON.stringify(engine));
  });
  await setContext('mine', `npipe://${socketPath('engine')}`);
  const connect = async (state: typeof engine) => {
    Object.assign(engine, state);
    await monitor.updateProvider();
    return api.providers[0]?.containerConnections[0];
  };
  const first = await connect({});
  expect(first).toBeDefined();
  // No id was known before, so `one` is taken as the id of the engine already connected.
  expect(await connect({ ID: 'one' })).toBe(first);
  // A known id is not asked for again until a ping fails. This failure drops it, while the
  // connection still remembers `one`.
  await connect({ isOff: true });
  // Without an id there is nothing to compare, so the connection stays. Then `two` differs from
  // the remembered `one`, and a new connection replaces it.
  expect(await connect({ ID: undefined, isOff: false })).toBe(first);
  expect(await connect({ ID: 'two' })).not.toBe(first);
});

test('moves a connection when its context leads elsewhere', async () => {
  const { monitor, setContext, socketPath, connections } = await setUp();
  await startEngine(socketPath('old'), ['/_ping']);
  await startEngine(socketPath('new'), ['/_ping']);
  await setContext('mine', `unix://${socketPath('old')}`);
  await monitor.updateProvider();

  await setContext('mine', `unix://${socketPath('new')}`);
  await monitor.updateProvider();
  expect(connections()).toEqual([['mine', socketPath('new'), 'started']]);

  // An endpoint that isn't on this machine ends the connection instead of leaving it on the old
  // socket.
  await setContext('mine', 'ssh://user@host');
  await monitor.updateProvider();
  expect(connections()).toEqual([]);
});

test('says that Docker is missing only while neither its engine nor its CLI is there', async () => {
  const { api, monitor, setContext, socketPath } = await setUp();
  const enginePaths = ['/_ping'];
  await startEngine(socketPath('engine'), enginePaths);
  await setContext('mine', `unix://${socketPath('engine')}`);
  const expectProvider = async (expected: object) => {
    await monitor.updateProvider();
    expect(api.providers[0]).toMatchObject(expected);
  };
  const installed = process.exec;
  process.exec = () => Promise.reject(new Error('ENOENT'));
  // A running engine outweighs the missing CLI, which merely leaves the version unknown.
  await expectProvider({ status: 'started', version: undefined });
  // The engine now answers its ping with 404, which counts as not alive.
  enginePaths.pop();
  await expectProvider({ status: 'not-installed' });
  process.exec = installed;
  // With no engine running the CLI is looked for in each pass, so its return is seen at once.
  await expectProvider({ status: 'stopped', version: '24.0.0' });
});

test('starts no program again and again while an engine runs', async () => {
  // Only the clock that limits how long a version holds is faked; the sockets need real timers.
  vi.useFakeTimers({ toFake: ['performance'] });
  onTestFinished(() => void vi.useRealTimers());
  const { api, monitor, setContext, socketPath } = await setUp();
  await startEngine(socketPath('engine'), ['/_ping']);
  await setContext('mine', `unix://${socketPath('engine')}`);
  for (let pass = 0; pass < 3; pass++) await monitor.updateProvider();
  expect(api.callsOf('process.exec')).toHaveLength(1);
  expect(api.providers[0]).toMatchObject({ status: 'started', version: '24.0.0' });

  process.exec = async command => ({ command, stdout: 'Docker version 25.0.0', stderr: '' });
  // Exactly as long as a version holds, which suffices because the monitor compares with `>=`.
  vi.advanceTimersByTime(300_000);
  await monitor.updateProvider();
  expect(api.providers[0]?.version).toBe('25.0.0');
});

test('registers nothing once it is stopped', async () => {
  const { api, monitor, setContext, socketPath } = await setUp();
  await startSocketServer(socketPath('engine'), (_request, response) => {
    // Stops the monitor while its pass is waiting for this very answer.
    monitor.stop();
    response.end();
  });
  await setContext('mine', `unix://${socketPath('engine')}`);
  await monitor.updateProvider();
  expect(api.providers).toEqual([]);
});

test('looks again and again until it is stopped, whatever goes wrong', async () => {
  const { api, contexts, setContext, socketPath, connections } = await setUp();
  class QuickMonitor extends DockerDaemonMonitor {
    /**
     * Replaces the pause of five seconds, so that many passes fit into the test.
     */
    protected override timeout(): Promise<void> {
      return sleep(5);
    }
  }
  const monitor = new QuickMonitor(api.context, contexts);
  const listContexts = vi.spyOn(contexts, 'listContexts').mockRejectedValueOnce(new Error('EIO'));
  monitor.start();
  // A second call shows that the loop has outlived the rejected first one.
  await eventually(() => expect(listContexts.mock.calls.length).toBeGreaterThan(1));
  await startEngine(socketPath('engine'), ['/_ping']);
  await setContext('mine', `unix://${socketPath('engine')}`);
  await eventually(() => expect(connections()).toHaveLength(1));

  monitor.stop();
  // Lets a pass that had already begun come to its end, so that the calls counted after
  // `mockClear` could only come from a loop still running.
  await sleep(50);
  listContexts.mockClear();
  await sleep(50);
  expect(listContexts).not.toHaveBeenCalled();
});
