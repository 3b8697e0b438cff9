/*
 * Drives the whole registry, with its events, connections, logs and listings, against started
 * Docker and Velkor engines. Where a test needs exact timing or an unusual event, a small server
 * on a socket plays the engine instead. Each test creates its own registry and connects engines to
 * it, then reads what the recording sender got for the page. The engines are shared by the tests,
 * and the last test kills the Docker engine and starts it again.
 */
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { eventually } from '@velkor-desktop/testing/eventually';
import { startSocketServer } from '@velkor-desktop/testing/startSocketServer';
import { describe, expect, test, vi } from 'vitest';
import { createTestContainerRegistry } from '../testing/createTestContainerRegistry.ts';
import { startEngines } from '../testing/startEngines.ts';

const { docker, velkor } = await startEngines();

/**
 * Keeps the output quiet and records it; the first test searches the record.
 */
const logged = vi.spyOn(console, 'log').mockReturnValue();
/**
 * Resolves to the container's id, which Docker prints for a detached container. With KILL as the
 * stop signal, stopping need not wait for a process that ignores TERM.
 */
const run = (...args: string[]): Promise<string> =>
  docker.docker('run', '--detach', '--stop-signal=KILL', ...args);

describe('events', () => {
  test('what anybody does on an engine reaches the page and the extensions, once', async () => {
    const { registry, apiSender, connect } = await createTestContainerRegistry();
    const onEvent = vi.fn();
    registry.events.onEvent(onEvent);
    connect('docker', docker.socketPath);
    // Gives the event stream time to open, since what happens before would be missed. Then the
    // messages about connecting are cleared, so that the names below begin with the new container.
    await sleep(200);
    apiSender.sent.length = 0;

    // The command `:` does nothing and succeeds, so the container becomes healthy after the first
    // check. The word after it must not turn up in the log.
    const id = await run('--health-cmd=: s3cret', '--health-interval=200ms', 'busybox', 'sleep', '100');
    // Engines write the result into the status or leave it out, so both forms match. Waiting here
    // also puts the health event before the renaming in the expected order.
    await eventually(() =>
      expect(onEvent).toHaveBeenCalledWith(
        expect.objectContaining({ status: expect.stringMatching(/^health_status(: healthy)?$/), id }),
      ),
    );
    await docker.docker('rename', id, 'renamed');
    const committed = await docker.docker('commit', '--pause=false', id);
    // New versions first say that the option is deprecated.
    const image = committed.split('\n').at(-1);
    await docker.docker('rm', '--force', id);
    await docker.docker('tag', 'busybox', 'other');

    // The tag is the last thing done, so its event shows that those of the earlier commands have
    // been through the stream.
    await eventually(() => expect(apiSender.dataOf('image-tag-event')).toHaveLength(1));
    const names = apiSender.sent.map(event => event.name).filter(name => name.startsWith('container-'));
    // Checks run every 200 ms, yet one health event is expected, because the health changed once.
    expect(names).toEqual([
      'container-created-event',
      'container-started-event',
      'container-health-event',
      'container-renamed-event',
      'container-kill-event',
      'container-die-event',
      'container-stopped-event',
    ]);
    expect(apiSender.dataOf('container-stopped-event')).toEqual([id]);
    // With containerd's store, Docker tells of a commit twice.
    expect(new Set(apiSender.dataOf('image-build-event'))).toEqual(new Set([image]));
    expect(onEvent).toHaveBeenCalledWith(expect.objectContaining({ Type: 'network', status: 'connect' }));
    // Whoever asks for help sends the log along.
    expect(logged.mock.calls).toContainEqual(['event is', 'container', 'start', id]);
    // Docker runs health checks as commands in the container, and its exec events carry the
    // command line. Neither these events nor the word from the check may be logged.
    expect(JSON.stringify(logged.mock.calls)).not.toContain('exec_');
    expect(JSON.stringify(logged.mock.calls)).not.toContain('s3cret');
  });

  test('the page asks again when an engine lists the end of a container late, and looks once for many', async () => {
    let looks = 0;
    const socketPath = join(await createTemporaryFolder(), 'engine.sock');
    await startSocketServer(socketPath, ({ url = '' }, response) => {
      if (url.includes('/events')) {
        // That makes 102 deaths in one burst: ten ids ten times each, then 'restarted' and 'a'.
        // The response is not ended, as an event stream stays open.
        for (const ID of [...'0123456789'.repeat(10), 'restarted', 'a']) {
          response.write(JSON.stringify({ Type: 'container', Action: 'die', Actor: { ID } }));
        }
      } else if (url.includes('/containers/json')) {
        looks++;
        // The first two looks still list 'a', the third does not. 'restarted' stays listed
        // throughout, like a container that runs again after its death, and must not keep the
        // registry looking.
        response.end(JSON.stringify([{ Id: 'restarted' }, ...(looks < 3 ? [{ Id: 'a' }] : [])]));
      } else {
        response.end('{}');
      }
    });
    const { apiSender, connect } = await createTestContainerRegistry();
    connect('slow', socketPath);
    // The page first hears of the death, and once the list has caught up, it is told to ask again.
    await eventually(() =>
      expect(apiSender.sent.slice(-2)).toEqual([
        { name: 'container-die-event', data: ['a'] },
        { name: 'provider-change', data: [{}] },
      ]),
    );
    // One look for each death would make over a hundred.
    expect(looks).toBe(3);
  });

  test('the page hears of each change of a container’s health, but not of each check', async () => {
    const socketPath = join(await createTemporaryFolder(), 'engine.sock');
    await startSocketServer(socketPath, ({ url = '' }, response) => {
      if (!url.includes('/events')) return response.end('[]');
      // The index serves as the time. Changes are at 0 (healthy), 2 (unhealthy) and 5: the death
      // at 4 makes the registry forget the last result, so the same 'unhealthy' counts as new.
      // That is three events for each container.
      const checks = ['healthy', 'healthy', 'unhealthy', 'unhealthy', 'die', 'unhealthy'];
      for (const [time, check] of checks.entries()) {
        // Each engine has the result elsewhere.
        const result = { Action: `health_status: ${check}` };
        // Container a has the result within the action, container b in a field of its own; both
        // have to lead to the same events.
        const other = { Action: 'health_status', health: check };
        const event = (ID: string, fields: object) =>
          JSON.stringify({ Type: 'container', Actor: { ID }, time, timeNano: time * 1e9, ...fields });
        const isEnd = check === 'die';
        response.write(event('a', isEnd ? { Action: 'die' } : result));
        response.write(event('b', isEnd ? { Action: 'die' } : other));
      }
    });
    const { apiSender, connect } = await createTestContainerRegistry();
    connect('checking', socketPath);
    await eventually(() => expect(apiSender.dataOf('container-die-event')).toEqual(['a', 'b']));
    await eventually(() =>
      expect(apiSender.dataOf('container-health-event')).toEqual(['a', 'b', 'a', 'b', 'a', 'b']),
    );
  });

  test('images without a name are announced, by engines that tell less of each event, too', async () => {
    const socketPath = join(await createTemporaryFolder(), 'engine.sock');
    await startSocketServer(socketPath, ({ url = '' }, response) => {
      // Other requests stay without an answer, so the announcements must not depend on one.
      if (!url.includes('/events')) return;
      for (const [Action, ID] of [
        ['create', 'built'],
        ['import', 'imported'],
      ]) {
        // Labels are attributes, too.
        const Attributes = { imageID: 'label' };
        // The event has neither a status nor an id at its top level, so both must come from Action
        // and Actor. An imageID among the attributes must not be taken for the id.
        response.write(JSON.stringify({ Type: 'image', Action, Actor: { ID, Attributes } }));
      }
    });
    const { apiSender, connect } = await createTestContainerRegistry();
    connect('new', socketPath);
    await eventually(() => {
      expect(apiSender.dataOf('image-build-event')).toEqual(['built']);
      expect(apiSender.dataOf('image-loadfromarchive-event')).toEqual(['imported']);
    });
  });

  // The empty data means that the page learns that something changed, but not which pod.
  test('pods of a Velkor engine are announced without data', async () => {
    const { registry, apiSender, connect } = await createTestContainerRegistry();
    connect('velkor', velkor.socketPath, 'velkor');
    await sleep(200);
    await registry.pods.createPod({ name: 'pod' });
    await eventually(() => expect(apiSender.sent).toContainEqual({ name: 'pod-event', data: [] }));
  });
});

describe('connections', () => {
  test('a running engine is attached at once, and detached when its provider stops it', async () => {
    const { registry, apiSender, updates, connect } = await createTestContainerRegistry();
    const onAttached = vi.fn();
    registry.connections.onApiAttached(onAttached);
    connect('docker', docker.socketPath);
    // There is no waiting between connecting and this check: attaching happens within the call.
    // The engine's id is made of the provider's id and the connection's name.
    expect(onAttached).toHaveBeenCalledExactlyOnceWith('test.docker');
    expect(registry.connections.isApiAttached('test.docker')).toBe(true);
    expect(apiSender.dataOf('provider-change')).toHaveLength(2);

    // A new object, whose status() gives undefined: the engine is found by provider and name, and
    // the status in the update decides.
    const connection = {
      name: 'docker',
      type: 'docker',
      endpoint: { socketPath: '' },
      status: () => undefined,
    } as const;
    updates.fire({ providerId: 'test', connection, status: 'stopped' });
    expect(registry.connections.isApiAttached('test.docker')).toBe(false);
    expect(() => registry.connections.getMatchingEngine('test.docker')).toThrow(
      'no running provider for the matching engine',
    );
    // Without an engine, listing gives an empty list and does not fail.
    expect(await registry.containerListings.listContainers()).toEqual([]);
  });

  test('an engine that is started later is attached by itself; a status that throws harms nobody', async () => {
    const log = vi.spyOn(console, 'error').mockReturnValue();
    // Has to come before the registry is created, so that its timers are the fake ones.
    vi.useFakeTimers();
    const { registry, connect } = await createTestContainerRegistry();
    const broken = connect('broken', '/nonexistent');
    // The getter throws as soon as the status is read, before it could be called.
    Object.defineProperty(broken, 'status', {
      get: () => {
        throw new Error('careless');
      },
    });
    const later = connect('later', docker.socketPath);
    // The engine is first seen as stopped, then as started, with no update fired; only the passing
    // of time lets the registry notice.
    later.status = 'stopped';
    vi.advanceTimersByTime(4000);
    expect(registry.connections.isApiAttached('test.later')).toBe(false);
    later.status = 'started';
    vi.advanceTimersByTime(2000);
    expect(registry.connections.isApiAttached('test.later')).toBe(true);
    // The status fails again and again during these 6000 ms, but is logged once.
    expect(log).toHaveBeenCalledOnce();
    vi.useRealTimers();
    log.mockRestore();
  });

  test('a registration that was replaced takes only itself away', async () => {
    const { registry, apiSender, connect } = await createTestContainerRegistry();
    const first = connect('docker', docker.socketPath);
    connect('docker', docker.socketPath);
    // The second registration has the same name. Disposing of the first must close its own event
    // stream, or the death below would arrive twice, and must leave the second attached.
    first.dispose();
    await sleep(200);
    const id = await run('busybox', 'true');
    await eventually(() => expect(apiSender.dataOf('container-die-event')).toEqual([id]));
    expect(registry.connections.isApiAttached('test.docker')).toBe(true);
  });

  test('the first running engine is a Velkor engine where there is one', async () => {
    const { registry, connect } = await createTestContainerRegistry();
    expect(() => registry.connections.getFirstRunningConnection()).toThrow(
      'No provider with a running engine',
    );
    // Docker is connected first and is the answer while it is alone. Velkor comes second and still
    // takes precedence, so the order of connecting does not decide.
    connect('docker', docker.socketPath);
    expect(registry.connections.getFirstRunningConnection()[0].name).toBe('docker');
    expect(() => registry.connections.getMatchingVelkorEngine('test.docker')).toThrow(
      'LibVelkor is not supported by this engine',
    );
    connect('velkor', velkor.socketPath, 'velkor');
    expect(registry.connections.getFirstRunningConnection()[0]).toEqual({
      name: 'velkor',
      endpoint: { socketPath: velkor.socketPath },
    });
  });
});

test('an engine that dies in the middle of everything leaves nothing hanging, and is followed again when it is back', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const { registry, apiSender, connect } = await createTestContainerRegistry();
  connect('docker', docker.socketPath);
  // Writes without end, so the log stream is certainly busy when the engine dies.
  const id = await run('busybox', 'sh', '-c', 'while true; do echo line; done');
  const log: string[] = [];
  await registry.logs.logsContainer({ engineId: 'test.docker', id, callback: event => log.push(event) });
  const onEnd = vi.fn();
  await registry.commands.shellInContainer('test.docker', id, { onData: () => {}, onError: () => {}, onEnd });
  // Makes sure that the log is flowing before the engine is killed.
  await eventually(() => expect(log.length).toBeGreaterThan(3));
  // Not awaited here, so that the 20 listings are under way during the kill. They must all
  // resolve: a single rejection would fail the test at the await below.
  const lists = Promise.all(Array.from({ length: 20 }, () => registry.containerListings.listContainers()));

  await docker.kill();
  await lists;
  await eventually(() => expect(onEnd).toHaveBeenCalledOnce());
  expect(await registry.containerListings.listContainers()).toEqual([]);

  await docker.start();
  // Nobody connects again; the registry has to find the returned engine by itself.
  await eventually(() => expect(registry.connections.isApiAttached('test.docker')).toBe(true));
  // Until now, the container could have been going on.
  await eventually(() => expect(log.filter(event => event === 'end')).toHaveLength(1));
  await eventually(async () =>
    expect((await registry.containerListings.listContainers()).length).toBeGreaterThan(0),
  );
  // Leaves time for the event stream to be opened again. The record is then cleared, and the start
  // has to arrive exactly once: a stream left over from before would double it.
  await sleep(2500);
  apiSender.sent.length = 0;
  await docker.docker('start', id);
  await eventually(() => expect(apiSender.dataOf('container-started-event')).toEqual([id]));
  // The container would go on writing without end.
  await docker.docker('rm', '--force', id);
});
