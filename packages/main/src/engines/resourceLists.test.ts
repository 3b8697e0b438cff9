/*
 * Runs the registry's lists and its operations by label against two Docker engines and a Velkor
 * engine that is built on the second of them. Small socket servers play the engines that fail,
 * hang up, answer late or stay silent. The tests set up a registry of their own, but the real
 * engines live as long as the file, so what one test leaves behind is there for the next.
 * Containers are mostly made with the docker command of an engine, behind the registry's back, and
 * the registry's view is then compared with them.
 */
import { rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import type { ContainerListOptions } from '@velkor-desktop/core-api/bridge/dockerDesktopPage';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { eventually } from '@velkor-desktop/testing/eventually';
import { startDockerEngine } from '@velkor-desktop/testing/startDockerEngine';
import { startSocketServer } from '@velkor-desktop/testing/startSocketServer';
import { afterAll, describe, expect, onTestFinished, test, vi } from 'vitest';
import { createTestContainerRegistry } from '../testing/createTestContainerRegistry.ts';
import { VelkorEngine } from '../testing/VelkorEngine.ts';

const [docker, other] = await Promise.all([startDockerEngine(), startDockerEngine()]);
/**
 * The Velkor engine works on top of the second Docker engine, so what `other.docker` creates is
 * listed under 'test.velkor'.
 */
const velkor = await VelkorEngine.start(other);
// The Velkor engine goes first, while the Docker engine that it was started on still runs.
afterAll(async () => {
  velkor.dispose();
  await Promise.all([docker.dispose(), other.dispose()]);
});

vi.spyOn(console, 'log').mockReturnValue();
/** Both engines, and between them one that fails. */
async function connectAll() {
  const path = join(await createTemporaryFolder(), 'broken.sock');
  // The request for events is left open without an answer, and anything else gets a 500. The
  // engine therefore counts as connected while each of its lists fails.
  await startSocketServer(path, ({ url }, response) => {
    if (!url?.startsWith('/events')) response.writeHead(500).end('{"message":"broken"}');
  });
  const context = await createTestContainerRegistry();
  // The names become engine ids with 'test.' in front, such as 'test.docker'. The tests also
  // expect results in this order, Docker before Velkor.
  context.connect('docker', docker.socketPath);
  context.connect('broken', path);
  context.connect('velkor', velkor.socketPath, 'velkor');
  return context;
}

describe('containers', () => {
  test('those of all engines are one list; an engine that fails only leaves its own out', async () => {
    const { registry, tracked } = await connectAll();
    const id = await docker.docker(
      'run',
      '--detach',
      '--publish=8080:80',
      '--label=a=b',
      'busybox',
      'sleep',
      '100',
    );
    // Without a provider the pod goes to the first running Velkor engine, and 'test.velkor' is the
    // only one here.
    await registry.pods.createPod({ name: 'backend' });
    await registry.containers.createContainer('test.velkor', {
      ...{
        name: 'db',
        Image: 'busybox',
        Cmd: ['sleep', '10'],
        pod: 'backend',
        Labels: { full: 'x', empty: '' },
      },
      start: false,
    });

    const containers = await registry.containerListings.listContainers();
    // The length of an array has to match, too, so this also shows that the broken engine adds no
    // entry. The empty object in Ports asks for a second port entry and leaves its content open.
    expect(containers).toMatchObject([
      {
        ...{ Id: id, engineId: 'test.docker', engineName: 'Test', engineType: 'docker', State: 'running' },
        ...{ Image: 'busybox', ImageBase64RepoTag: btoa('busybox'), Labels: { a: 'b' } },
        Ports: [{ PrivatePort: 80, PublicPort: 8080, Type: 'tcp' }, {}],
      },
      {
        ...{ Names: ['/db'], engineId: 'test.velkor', engineType: 'velkor', Command: 'sleep 10' },
        ...{ Labels: { full: 'x' }, pod: { name: 'backend', engineId: 'test.velkor' } },
      },
    ]);
    expect(Date.now() - Date.parse(containers[0]?.StartedAt ?? '')).toBeLessThan(10_000);
    // The list resolves in spite of the broken engine, so its error can only be seen in what is
    // tracked: a total of 2 next to the error with status 500.
    const { properties } = tracked.findLast(({ name }) => name === 'listContainers') ?? {};
    expect(properties).toEqual({ total: 2, error: expect.objectContaining({ statusCode: 500 }) });
    expect(await registry.containerListings.containerExist(id)).toBe(true);
    expect(await registry.pods.podExist('velkor', 'backend', 'test.velkor')).toBe(true);
    await docker.docker('rm', '--force', id);
  });

  test('the simple list has all, or what is asked for', async () => {
    const { registry } = await connectAll();
    const label = '--label=asked=yes';
    // One container for each way to drop out of a list: 'created' doesn't run, 'other' lacks the
    // label, and 'elsewhere' is on the second engine.
    const names = {
      created: await docker.docker('create', label, 'busybox', 'true'),
      running: await docker.docker('run', '--detach', label, 'busybox', 'sleep', '100'),
      other: await docker.docker('run', '--detach', 'busybox', 'sleep', '100'),
      elsewhere: await other.docker('run', '--detach', label, 'busybox', 'sleep', '100'),
    };
    const filters = { label: ['asked=yes'] };
    const list = (options?: ContainerListOptions) =>
      registry.containerListings.listSimpleContainers(undefined, options);
    // No options at all means stopped containers, too, while an empty object follows Docker's
    // default of running ones only. Filters may come as an object or as JSON text.
    for (const [options, expected] of [
      [undefined, ['created', 'running', 'other', 'elsewhere']],
      [{}, ['running', 'other', 'elsewhere']],
      [{ filters }, ['running', 'elsewhere']],
      [{ filters: JSON.stringify(filters), all: true }, ['created', 'running', 'elsewhere']],
    ] as const) {
      const listed = (await list(options)).map(({ Id }) => Id);
      // Looks only for the containers made above, so leftovers of other tests don't matter. The
      // names come out in the order of the object, and the expected ones have to be written in
      // that order.
      const found = Object.entries(names).filter(([, id]) => listed.includes(id));
      expect(found.map(([name]) => name)).toEqual(expected);
    }
    // 'running' and 'elsewhere' both match, each on its own engine. A limit applied only by the
    // engines would give 2, so it has to hold for the joined list.
    expect(await list({ filters, limit: 1 })).toHaveLength(1);
    // The real engines refuse the unknown filter and the broken one fails anyway, so no list is
    // left to return and the call rejects. Either message will do, as it isn't fixed whose error
    // comes through.
    await expect(list({ filters: { nonsense: ['yes'] } })).rejects.toThrow(/invalid filter|broken/i);
    await docker.docker('rm', '--force', names.created, names.running, names.other);
    await other.docker('rm', '--force', names.elsewhere);
  });

  test('an engine that has just gone has none, whatever the filter', async () => {
    const path = join(await createTemporaryFolder(), 'gone.sock');
    // Events stay open here as well, but other requests lose their connection without any answer,
    // as if the engine had stopped in between.
    await startSocketServer(path, ({ url }, response) => {
      if (!url?.startsWith('/events')) response.destroy();
    });
    const { registry, connect } = await createTestContainerRegistry();
    connect('gone', path);
    // Without this wait the list could be empty just because the engine wasn't connected yet, and
    // the test would prove nothing.
    await eventually(() => expect(registry.connections.isApiAttached('test.gone')).toBe(true));
    const options = { filters: { label: ['asked=yes'] } };
    expect(await registry.containerListings.listSimpleContainers(undefined, options)).toEqual([]);
  });

  test('what is done by label leaves other projects alone, and one of the same name on another engine', async () => {
    const { registry } = await connectAll();
    const label = '--label=project=web';
    // 'webapp' begins with 'web', so a comparison by prefix would hit the neighbour. The signal
    // KILL spares the wait for `sleep`, which as first process of its container ignores the usual
    // TERM until the engine loses patience. `false` with a restart policy ends again and again.
    const [running, created, restless, elsewhere, neighbour] = await Promise.all([
      docker.docker('run', '--detach', '--stop-signal=KILL', label, 'busybox', 'sleep', '100'),
      docker.docker('create', '--stop-signal=KILL', label, 'busybox', 'sleep', '100'),
      docker.docker('run', '--detach', '--restart=always', label, 'busybox', 'false'),
      other.docker('run', '--detach', label, 'busybox', 'sleep', '100'),
      docker.docker('run', '--detach', '--label=project=webapp', 'busybox', 'sleep', '100'),
    ]);
    // Gives the states in the order running, created, restless, elsewhere, with undefined for a
    // container that no longer exists.
    const statesOf = async () => {
      const containers = await registry.containerListings.listSimpleContainersByLabel('project', 'web');
      return [running, created, restless, elsewhere].map(id => containers.find(({ Id }) => Id === id)?.State);
    };
    // The stop has to meet the third container between two runs, as this is the state in which it
    // could be overlooked.
    await vi.waitFor(async () => expect((await statesOf())[2]).toBe('restarting'));
    await registry.containers.stopContainersByLabel('test.docker', 'project', 'web');
    // Newer engines let a run end that had just begun.
    await vi.waitFor(async () =>
      expect(await statesOf()).toEqual(['exited', 'created', 'exited', 'running']),
    );
    // It would fail again after each start, so it goes now, and its place in the states is
    // undefined from here on.
    await docker.docker('rm', restless);
    await docker.docker('start', running);
    // Docker refuses to start a paused container, so it can only be running below if it was
    // resumed instead.
    await docker.docker('pause', running);
    await registry.containers.startContainersByLabel('test.docker', 'project', 'web');
    expect(await statesOf()).toEqual(['running', 'running', undefined, 'running']);

    // A failure is shown with the states that the others have by then.
    await docker.docker('kill', running, created);
    // The folder has to exist while the container is created and be gone when it starts. That way
    // the failure comes from the start, and the container belongs to the project by its label.
    const folder = await createTemporaryFolder();
    await docker.docker('create', label, `--mount=type=bind,src=${folder},dst=/data`, 'busybox', 'true');
    await rm(folder, { recursive: true });
    const start = registry.containers.startContainersByLabel('test.docker', 'project', 'web');
    await expect(start).rejects.toThrow('bind source path does not exist');
    expect(await statesOf()).toEqual(['running', 'running', undefined, 'running']);

    // Two containers have to survive: the one with the same label on the other engine, and the one
    // on this engine whose label only looks similar.
    await registry.containers.deleteContainersByLabel('test.docker', 'project', 'web');
    expect(await statesOf()).toEqual([undefined, undefined, undefined, 'running']);
    expect(await docker.docker('inspect', '--format={{.State.Status}}', neighbour)).toBe('running');
    await Promise.all([other.docker('rm', '--force', elsewhere), docker.docker('rm', '--force', neighbour)]);
  });

  test('what uses the network of another container comes after that one, and has its network', async () => {
    const { registry } = await connectAll();
    const { containers } = registry;
    // Only creates the container, so that the order of the starts is left to the registry.
    const make = (name: string, network: string, ...options: string[]) =>
      docker.docker(
        ...['create', `--name=${name}`, `--network=${network}`, '--label=project=shop', '--stop-signal=KILL'],
        ...[...options, 'busybox', 'sleep', '100'],
      );
    const folder = await createTemporaryFolder();
    // A chain: 'web' uses the network of 'proxy', which uses that of 'vpn'. Only 'vpn' has the
    // folder, so it alone can be made to fail later on.
    const ids = [
      await make('vpn', 'bridge', `--mount=type=bind,src=${folder},dst=/data`),
      await make('proxy', 'container:vpn'),
      await make('web', 'container:proxy'),
    ];
    // The link /proc/1/ns/net names the network namespace of a container's first process. Three
    // containers that share one network give three equal links, hence a set of size 1.
    const countNetworks = async () => {
      const networks = ids.map(id => docker.docker('exec', id, 'readlink', '/proc/1/ns/net'));
      return new Set(await Promise.all(networks)).size;
    };
    await containers.startContainersByLabel('test.docker', 'project', 'shop');
    expect(await countNetworks()).toBe(1);
    // A restarted 'vpn' gets a new network. A container that was restarted before it would still
    // hold on to the old one, and the count would be 2.
    await containers.restartContainersByLabel('test.docker', 'project', 'shop');
    expect(await countNetworks()).toBe(1);

    // The others fail, too, but only because of the first.
    await docker.docker('kill', ...ids);
    // Now 'vpn' can't start, and the two others find no network to join. The error to be shown is
    // the one about the folder, not one of those that follow from it.
    await rm(folder, { recursive: true });
    const start = containers.startContainersByLabel('test.docker', 'project', 'shop');
    await expect(start).rejects.toThrow('bind source path does not exist');
    await docker.docker('rm', ...ids);
  });

  test('a service starts once those have done their part that it depends on', async () => {
    const { registry } = await connectAll();
    const make = (service: string, script: string, ...options: string[]) =>
      docker.docker(
        ...[
          'create',
          '--label=com.docker.compose.project=shop',
          `--label=com.docker.compose.service=${service}`,
        ],
        ...['--volume=shop:/data', '--stop-signal=KILL', ...options, 'busybox', 'sh', '-c', script],
      );
    // The template joins the conditions with commas, as Compose writes them:
    // 'gone:service_started,migration:service_completed_successfully:true' for the first service
    // below.
    const after = (...conditions: string[]) => `--label=com.docker.compose.depends_on=${conditions}`;
    // Listed against the order they need, so that starting them as created would fail. 'db' makes
    // the file ready after 2 seconds and turns healthy, 'migration' then adds migrated, and 'api'
    // shows both. The service 'gone' has no container and must not block the start.
    const ids = [
      await make(
        ...(['api', 'ls /data'] as const),
        after('gone:service_started', 'migration:service_completed_successfully:true'),
      ),
      await make(
        ...(['migration', 'test -e /data/ready && sleep 1 && touch /data/migrated'] as const),
        after('db:service_healthy:false'),
      ),
      await make(
        ...(['db', 'sleep 2; touch /data/ready; sleep 100'] as const),
        ...['--health-cmd=test -e /data/ready', '--health-interval=100ms', '--health-retries=1000'],
      ),
      // What `docker compose run` has made for a look around.
      await make('migration', 'sleep 100', '--label=com.docker.compose.oneoff=True'),
    ];
    // This one has the service name of the migration but sleeps for 100 seconds. Taken for the
    // real one, it would keep 'api' waiting for its end.
    await docker.docker('start', ids[3] ?? '');
    const start = performance.now();
    await registry.containers.startContainersByLabel('test.docker', 'com.docker.compose.project', 'shop');
    // Nobody has waited for that one in vain.
    expect(performance.now() - start).toBeLessThan(60_000);
    // The start returns once 'api' runs, not once it has ended, so its output is read only after
    // its exit. Had it come too early, a file would be missing from the listing.
    await docker.docker('wait', ids[0] ?? '');
    expect(await docker.docker('logs', ids[0] ?? '')).toBe('migrated\nready');
    await docker.docker('rm', '--force', ...ids);
    // The volume can go only after its containers. Left behind, its files would satisfy the
    // conditions of a later run from the beginning.
    await docker.docker('volume', 'rm', 'shop');
  });

  test('what uses the processes or IPC of a container, or is linked to it, comes after it, too', async () => {
    const { registry } = await connectAll();
    const make = (service: string, ...options: string[]) =>
      docker.docker(
        ...['create', `--name=${service}`, '--label=com.docker.compose.project=shop', '--stop-signal=KILL'],
        ...[`--label=com.docker.compose.service=${service}`, ...options, 'busybox', 'sleep', '100'],
      );
    const condition = '--label=com.docker.compose.depends_on=db:service_healthy:false';
    // 'debugger', 'cache' and 'proxy' have no Compose condition; what ties them to 'api' is only
    // in their own settings. The IPC of 'api' has to be shareable, or 'cache' couldn't join it.
    const ids = [
      await make('db', '--health-cmd=true', '--health-interval=1s'),
      // While this one waits, the others would try in vain.
      await make('api', '--ipc=shareable', condition),
      await make('debugger', '--pid=container:api'),
      await make('cache', '--ipc=container:api'),
      await make('proxy', '--link=api'),
    ];
    await registry.containers.startContainersByLabel('test.docker', 'com.docker.compose.project', 'shop');
    // Prints one line for each container, so a set with the single entry 'running' means that all
    // five run.
    const states = await docker.docker('inspect', '--format={{.State.Status}}', ...ids);
    expect(new Set(states.split('\n'))).toEqual(new Set(['running']));
    await docker.docker('rm', '--force', ...ids);
  });

  test('two containers that use the network of each other are restarted one after the other', async () => {
    const { registry } = await connectAll();
    const run = (name: string, network: string) =>
      docker.docker(
        ...['run', '--detach', `--name=${name}`, `--network=${network}`, '--label=project=ring'],
        ...['--stop-signal=KILL', 'busybox', 'sleep', '100'],
      );
    // The first one is to know the other by its name, which another container has as yet.
    const before = await run('before', 'bridge');
    // The container is created and only its start fails, so 'one' stays behind with a reference to
    // a name that nobody has yet.
    await expect(run('one', 'container:other')).rejects.toThrow('No such container');
    // The helper lends its name just long enough for 'one' to start. Once it has its old name
    // back, the real 'other' can be made on the network of 'one', and from then on each refers to
    // the other.
    await docker.docker('rename', before, 'other');
    await docker.docker('start', 'one');
    await docker.docker('rename', before, 'before');
    await run('other', 'container:one');
    await docker.docker('rm', '--force', before);
    // No order puts each container after the one it needs. If both were stopped first, neither
    // would find a running network to join, so one has to run while the other restarts.
    await registry.containers.restartContainersByLabel('test.docker', 'project', 'ring');
    const states = await docker.docker('inspect', '--format={{.State.Status}}', 'one', 'other');
    expect(states).toBe('running\nrunning');
    await docker.docker('rm', '--force', 'one', 'other');
  });

  test('what a project was told to do once, such as a migration, is stopped but not done again', async () => {
    const { registry } = await connectAll();
    const label = '--label=project=shop';
    const sleeping = ['--stop-signal=KILL', label, 'busybox', 'sleep', '100'];
    const ids = await Promise.all([
      docker.docker('run', '--detach', ...sleeping),
      docker.docker('run', '--detach', '--label=com.docker.compose.oneoff=True', ...sleeping),
    ]);
    // The states come in the order of the ids: the ordinary container first, then the one marked
    // as a one-off.
    const getStates = () => docker.docker('inspect', '--format={{.State.Status}}', ...ids);
    await registry.containers.stopContainersByLabel('test.docker', 'project', 'shop');
    expect(await getStates()).toBe('exited\nexited');
    // The one-off was stopped with the rest, but neither this start nor the restart below may
    // bring it back.
    await registry.containers.startContainersByLabel('test.docker', 'project', 'shop');
    expect(await getStates()).toBe('running\nexited');
    await registry.containers.restartContainersByLabel('test.docker', 'project', 'shop');
    expect(await getStates()).toBe('running\nexited');
    await docker.docker('rm', '--force', ...ids);
  });
});

test('a frozen engine holds nobody up: what it had stays, what it has comes when it answers', async () => {
  const { registry, configurationRegistry, apiSender } = await connectAll();
  const engineIdsOf = (items: { engineId: string }[]) => [...new Set(items.map(({ engineId }) => engineId))];
  // Containers are compared by name. Of images and networks only the engines are kept, each once,
  // since their number differs from engine to engine.
  const list = async () => ({
    containers: (await registry.containerListings.listContainers()).map(({ Names }) => Names[0]),
    images: engineIdsOf(await registry.imageListings.listImages()),
    networks: engineIdsOf(await registry.networks.listNetworks()),
  });
  const all = ['test.docker', 'test.velkor'];
  const before = await docker.docker('create', '--name=before', 'busybox', 'true');
  // Other tests may have left containers, so the names given only have to be among those listed.
  const listed = (...containers: string[]) => ({
    containers: expect.arrayContaining(containers),
    images: all,
    networks: all,
  });
  // Who asks while another one is being answered doesn't get what was there before.
  expect(await Promise.all([list(), list()])).toEqual([listed('/before'), listed('/before')]);

  await docker.freeze();
  // Registered right after the freeze, so that a failed expectation doesn't leave the engine
  // frozen for the tests that follow.
  onTestFinished(() => docker.unfreeze());
  // Made while the other engine is frozen: it has to turn up although that one doesn't answer.
  const elsewhere = await other.docker('create', '--name=elsewhere', 'busybox', 'true');
  // The timeout of 30 seconds is twice the 15 seconds allowed below, so the lists can't have come
  // from waiting until it runs out.
  await configurationRegistry.updateConfigurationValue('container-registry.providerTimeout', 30);
  const changes = apiSender.dataOf('provider-change').length;
  const start = performance.now();
  await eventually(async () => expect(await list()).toEqual(listed('/before', '/elsewhere')));
  expect(performance.now() - start).toBeLessThan(15_000);
  const findSilent = () => registry.answers.findSilentEngines('containers');
  const broken = { engineId: 'test.broken', name: 'Test', error: 'broken' };
  // The frozen engine has the time of its last list and no error, whereas the broken one has an
  // error and never had a list.
  const frozen = { engineId: 'test.docker', name: 'Test', listed: expect.any(Number) };
  expect(await findSilent()).toEqual([frozen, broken]);

  await docker.unfreeze();
  const after = await docker.docker('create', '--name=after', 'busybox', 'true');
  // The page has to be told that there is more, and the list then has the container made after the
  // thaw.
  await eventually(async () => {
    expect(apiSender.dataOf('provider-change').length).toBeGreaterThan(changes);
    expect(await list()).toEqual(listed('/before', '/elsewhere', '/after'));
  });
  expect(await findSilent()).toEqual([broken]);
  await Promise.all([docker.docker('rm', before, after), other.docker('rm', elsewhere)]);
});

test('an engine that always takes long delays nobody, and is asked once until something happens on it', async () => {
  const log = vi.spyOn(console, 'error').mockReturnValue();
  const socketPath = join(await createTemporaryFolder(), 'slow.sock');
  // Counts the requests for networks and also serves as the name of the network in the answer, so
  // a name tells which request a list comes from.
  let asked = 0;
  let isSilent = false;
  // Does nothing until the registry has asked for events; from then on it writes one event into
  // the open response.
  let announce = (): void => {};
  await startSocketServer(socketPath, async ({ url }, response) => {
    if (url?.startsWith('/events')) {
      announce = () => response.write('{"Type":"network","Action":"create"}');
      return;
    }
    if (!url?.includes('/networks')) {
      response.end('[]');
      return;
    }
    asked++;
    if (isSilent) return;
    // Each answer takes 1000 ms, while `list` below allows 900. A call that waited for the engine
    // would therefore fail the test.
    await sleep(1000);
    response.end(`[{"Name":"${asked}"}]`);
  });
  const { registry, configurationRegistry, connect, apiSender } = await createTestContainerRegistry();
  connect('slow', socketPath);
  // The timeout is 5 seconds, so an answer after one second is late but not given up on.
  await configurationRegistry.updateConfigurationValue('container-registry.providerTimeout', 5);
  const list = async () => {
    const start = performance.now();
    const names = (await registry.networks.listNetworks()).map(({ Name }) => Name);
    expect(performance.now() - start).toBeLessThan(900);
    return names;
  };
  // The page asks again when it is told that there is more.
  apiSender.receive('provider-change', () => void list());
  // Nothing has been listed yet, so the first call returns empty at once. The answer to that same
  // request arrives later under the name '1'.
  expect(await list()).toEqual([]);
  await eventually(async () => expect(await list()).toEqual(['1']));
  // The list was asked for several times by now, but with no event from the engine the first
  // answer still holds.
  expect(asked).toBe(1);

  const start = Date.now();
  // The event makes the kept list outdated. The next request carries a higher number, so any name
  // but '1' shows that the engine was asked again.
  announce();
  await eventually(async () => expect(await list()).not.toEqual(['1']));
  const slow = { engineId: 'test.slow', name: 'Test' };
  const findSilent = () => registry.answers.findSilentEngines('networks');
  expect(await findSilent()).toEqual([]);

  // It is late again, but has listed what it had by then.
  announce();
  // The start time was taken before the first event, so a later time of listing can't belong to
  // the list named '1'.
  await eventually(async () => {
    await list();
    expect((await findSilent())[0]?.listed).toBeGreaterThan(start);
  });

  // From here on the engine never answers about networks. With a timeout of half a second it soon
  // gets an error, yet keeps its last list and the time of it.
  isSilent = true;
  await configurationRegistry.updateConfigurationValue('container-registry.providerTimeout', 0.5);
  const silent = [{ ...slow, error: expect.stringContaining('timed out'), listed: expect.any(Number) }];
  await eventually(async () => {
    expect(await list()).not.toEqual([]);
    expect(await findSilent()).toEqual(silent);
  });
  log.mockRestore();
});

test('an engine that runs and isn’t connected yet is named, too', async () => {
  const log = vi.spyOn(console, 'warn').mockReturnValue();
  const { registry, connect } = await createTestContainerRegistry();
  // Nobody listens on this socket, so the engine is known but its API can't be attached.
  connect('starting', join(await createTemporaryFolder(), 'none.sock'));
  await eventually(() => expect(registry.connections.isApiAttached('test.starting')).toBe(false));
  const [engine] = await registry.answers.findSilentEngines('containers');
  expect(engine).toMatchObject({ engineId: 'test.starting' });
  log.mockRestore();
});

test('who asks only once gets the answer of an engine that is late', async () => {
  const { registry, configurationRegistry } = await connectAll();
  // The engine is frozen for about one second, well within these 5, so its answer still counts.
  await configurationRegistry.updateConfigurationValue('container-registry.providerTimeout', 5);
  const id = await docker.docker('create', 'busybox', 'true');
  await docker.freeze();
  // Both calls begin during the freeze and are awaited after it. This registry hasn't listed
  // anything before, so the engine's entries can only come from its late answer.
  const containers = registry.containerListings.listSimpleContainers();
  const images = registry.imageListings.listImages({}, 'limited');
  await sleep(1000);
  await docker.unfreeze();
  expect((await containers).map(({ Id }) => Id)).toContain(id);
  expect((await images).map(({ engineId }) => engineId)).toContain('test.docker');
  await docker.docker('rm', id);
});

test('volumes know who uses them', async () => {
  const { registry } = await connectAll();
  const volume = '--volume=data:/data';
  // The first container never runs but counts as a user. The second writes five digits and a line
  // break, which makes the size 6.
  const ids = [
    await docker.docker('create', volume, 'busybox', 'true'),
    await docker.docker('run', '--detach', volume, 'busybox', 'sh', '-c', 'echo 12345 > /data/file'),
  ];
  // The file has to be written before the volume is measured.
  await docker.docker('wait', ids[1] ?? '');
  const [first, ...rest] = await registry.volumes.listVolumes(true);
  // An engine without volumes still has its entry, while the broken one has none.
  expect(rest).toEqual([{ Volumes: [], Warnings: null, engineId: 'test.velkor', engineName: 'Test' }]);
  expect(first).toMatchObject({
    engineId: 'test.docker',
    Volumes: [{ Name: 'data', engineName: 'Test', UsageData: { Size: 6, RefCount: 2 } }],
  });
  expect(first?.Volumes[0]?.containersUsage.map(({ id }) => id).toSorted()).toEqual(ids.toSorted());
  // Without a request for usage the size is -1 for unknown, but the number of users is known all
  // the same.
  expect((await registry.volumes.listVolumes())[0]?.Volumes[0]?.UsageData).toEqual({ Size: -1, RefCount: 2 });
  await docker.docker('rm', ...ids);
  // The volume is free only after its containers are gone. It has a name, so a prune limited to
  // anonymous volumes would leave it.
  expect(await registry.volumes.pruneVolumes('test.docker')).toMatchObject({ VolumesDeleted: ['data'] });
});

test('an engine that measures its volumes only on demand is asked to, and believed only then', async () => {
  const socketPath = join(await createTemporaryFolder(), 'new.sock');
  const volume = { Name: 'data', UsageData: { Size: 6 } };
  await startSocketServer(socketPath, ({ url = '' }, response) => {
    if (url.startsWith('/events')) return;
    // Without 'verbose' the items are undefined, which JSON leaves out, and the answer has only
    // the totals.
    const Items = url.includes('verbose') ? [volume] : undefined;
    const usage = { VolumeUsage: { TotalCount: 1, TotalSize: 6, Items } };
    // The plain list claims a size of 0 that nobody has measured. It must not be shown: the size
    // is 6 from the verbose usage, or -1 when no usage is asked for.
    const volumes = { Volumes: [{ Name: 'data', UsageData: { Size: 0 } }], Warnings: null };
    const answer = url.startsWith('/system/df') ? usage : url.startsWith('/volumes') ? volumes : [];
    response.end(JSON.stringify(answer));
  });
  const { registry, connect } = await createTestContainerRegistry();
  connect('new', socketPath);
  for (const [fetchUsage, Size] of [
    [true, 6],
    [false, -1],
  ] as const) {
    const [list] = await registry.volumes.listVolumes(fetchUsage);
    expect(list?.Volumes).toMatchObject([{ Name: 'data', UsageData: { Size } }]);
  }
});

describe('images', () => {
  test('whoever names an engine waits for it, but no longer than the user wants', async () => {
    const log = vi.spyOn(console, 'error').mockReturnValue();
    const socketPath = join(await createTemporaryFolder(), 'silent.sock');
    // Accepts connections and never answers, not even about events.
    await startSocketServer(socketPath, () => {});
    const { registry, configurationRegistry, connect } = await connectAll();
    connect('silent', socketPath);
    await configurationRegistry.updateConfigurationValue('container-registry.providerTimeout', 0.3);
    // The socket is the same for each name, so 'none' shows that a provider is matched by its name
    // as well, and that an unknown one rejects instead of giving an empty list.
    const listImagesOf = (name: string) =>
      registry.imageListings.listImages({ provider: { name, endpoint: { socketPath } } });
    expect(await listImagesOf('silent')).toEqual([]);
    // The timeout of 0.3 seconds appears as 300ms. The caller gets an empty list, so the log is
    // where the reason can be found.
    expect(log.mock.calls.flat().map(String)).toContain(
      'Error: Provider Test (test.silent): listing images timed out after 300ms',
    );
    await expect(listImagesOf('none')).rejects.toThrow('no running provider for the matching container');
    log.mockRestore();
  });

  test('only unused images and names are pruned, and only those without a tag when asked so', async () => {
    const { registry } = await connectAll();
    // A container that never runs is enough to keep the name 'busybox' in use.
    const id = await docker.docker('create', 'busybox', 'true');
    await docker.docker('commit', id, 'unused');
    // Three more names for the image of busybox. Only 'b' gets a container of its own, so 'a' and
    // 'c' are unused although the image itself is needed.
    for (const name of ['a', 'b', 'c']) await docker.docker('tag', 'busybox', name);
    const user = await docker.docker('create', 'b', 'true');
    const exist = (name: string) => registry.images.imageExist(name, 'test.docker', `${name}:latest`);
    const folder = await createTemporaryFolder();
    const download = 'RUN --mount=type=cache,target=/cache echo 12345 > /cache/file';
    // The cache mount fills the build cache, so there is something for the full prune to clear.
    await writeFile(join(folder, 'Dockerfile'), `FROM busybox\n${download}`);
    const provider = { name: 'docker', endpoint: { socketPath: docker.socketPath } };
    await registry.imageBuilds.buildImage(folder, () => {}, { provider });
    // New versions count what images share with the cache for its size, too.
    const measureCache = () => docker.docker('system', 'df', '--format={{.Type}} {{.Reclaimable}}');
    // Without the flag only untagged images go, so 'unused' and the build cache stay.
    await registry.images.pruneImages('test.docker', false);
    expect(await exist('unused')).toBe(true);
    expect(await measureCache()).not.toContain('Build Cache 0B');
    await registry.images.pruneImages('test.docker', true);
    expect(await measureCache()).toContain('Build Cache 0B');
    const names = ['unused', 'busybox', 'a', 'b', 'c'];
    // 'busybox' and 'b' stay since a container was created from each of these names; the other
    // three names go.
    expect(await Promise.all(names.map(exist))).toEqual([false, true, false, true, false]);
    await docker.docker('rm', id, user);
    // A bare "b" can also be the start of the image's id, and then stands for all its names.
    await docker.docker('rmi', 'b:latest');
  });
});

test('secrets and networks say where they are from', async () => {
  const { registry } = await connectAll();
  // Put straight into the test engine's own list. The registry has to turn ID into Id and lift the
  // name out of Spec.
  velkor.secrets.push({ ID: 'abc', CreatedAt: '2026-01-01', Spec: { Name: 'key', Data: '' } });
  expect(await registry.secrets.listSecrets()).toEqual([
    expect.objectContaining({ Id: 'abc', Name: 'key', engineId: 'test.velkor', engineType: 'velkor' }),
  ]);
  const networks = await registry.networks.listNetworks();
  // Docker engines come with a network called 'bridge', so the same name appears twice and only
  // the engine id tells the two apart.
  expect(networks.filter(({ Name }) => Name === 'bridge').map(({ engineId }) => engineId)).toEqual([
    'test.docker',
    'test.velkor',
  ]);
});

test('networks know the containers that need them, also those that don’t run', async () => {
  const { registry } = await connectAll();
  await docker.docker('network', 'create', 'backend');
  const add = (name: string, ...command: string[]) =>
    docker.docker(...command, '--network=backend', `--name=${name}`, 'busybox', 'sleep', '100');
  // Never started, unlike 'stopped' below, so it may know its network only by name and not by id.
  const created = await add('created', 'create');
  const [running, stopped] = [
    await add('running', 'run', '--detach'),
    await add('stopped', 'run', '--detach'),
  ];
  await docker.docker('kill', stopped);
  const networks = await registry.networks.listNetworks();
  // The users are keyed by container id, and their names come without the leading slash that
  // Docker puts there.
  const used = networks.find(({ Name }) => Name === 'backend')?.Containers;
  expect(used).toMatchObject({
    [running]: { Name: 'running' },
    [stopped]: { Name: 'stopped' },
    [created]: { Name: 'created' },
  });
  // The containers go first, as Docker refuses to remove a network that a running container is
  // attached to.
  await docker.docker('rm', '--force', created, running, stopped);
  await docker.docker('network', 'rm', 'backend');
});
