/*
 * Runs shells, followed logs and awaitRun against a test cluster that the tests change under them.
 * Each test calls start for a client and clusters of its own, puts pods there, opens a shell or
 * log, and then cuts connections, restarts containers or switches the context. Output arrives some
 * time after its cause, so the tests poll growing texts with eventually. Fixed sleeps are for what
 * must not happen, and for lines that need a later time than those before them.
 */
import { setTimeout as sleep } from 'node:timers/promises';
import { eventually } from '@velkor-desktop/testing/eventually';
import { expect, onTestFinished, test, vi } from 'vitest';
import { createTestKubernetesClient } from '../../testing/cluster/createTestKubernetesClient.ts';
import { ResourcePaths } from '../resources/ResourcePaths.ts';
import { awaitRun } from './awaitRun.ts';

const scope = { contextName: 'a', namespace: 'default' };

async function start() {
  const { client, clusters } = await createTestKubernetesClient({ a: {}, b: {} });
  const cluster = clusters.a;
  // The spec names no restartPolicy, so isOver falls back to Always and a terminated container is
  // expected to run again.
  const putPod = (name: string, ...containers: string[]) =>
    cluster.put({
      apiVersion: 'v1',
      kind: 'Pod',
      metadata: { name },
      spec: { containers: containers.map(container => ({ name: container, image: 'one' })) },
      status: {
        containerStatuses: containers.map(container => ({ name: container, state: { running: {} } })),
      },
    });
  // Replaces the whole status of the pod web, which has to be there already. From the first
  // restart on there is a lastState, with its end in whole seconds: openRest compares that with
  // the last line to decide whether the former run has more to tell.
  const run = (restartCount: number, state: object) => {
    const finishedAt = new Date().toISOString().replace(/\.\d+/, '');
    const lastState = restartCount ? { terminated: { finishedAt } } : undefined;
    cluster.put({
      ...cluster.get('pods', 'web'),
      status: { containerStatuses: [{ name: 'main', restartCount, state, lastState }] },
    });
  };
  // Waits for the prompt, since input that comes before it can be lost. The size differs from the
  // 80 by 60 with which each shell begins, so a test can see that a later resize arrives.
  const openShell = async (pod: string, container: string) => {
    const viewer = {
      text: '',
      hasEnded: false,
      onData: (text: string) => {
        viewer.text += text;
      },
      onError: () => {},
      onEnd: () => {
        viewer.hasEnded = true;
      },
    };
    const shell = await client.shells.open(pod, container, scope, viewer);
    shell.resize(90, 20);
    await eventually(() => expect(viewer.text).toContain('$ '));
    return { viewer, shell };
  };
  // Comes back as soon as the log is open; its text goes on growing afterwards, until end is
  // aborted.
  const readLog = async (pod: string) => {
    const log = { text: '', end: new AbortController() };
    await client.logs.readPodLog(pod, 'main', scope, text => (log.text += text), log.end.signal);
    return log;
  };
  return { client, cluster, putPod, run, openShell, readLog };
}

// Joined with a hyphen, both pairs of pod and container would read a-b-c. The shells stay apart
// because their key is a JSON array of the pod's uid and the container's name.
test('shells of containers with like names are apart, know their size, and show their screen again', async () => {
  const { putPod, openShell } = await start();
  putPod('a', 'main', 'b-c');
  putPod('a-b', 'c');
  const [one, other] = await Promise.all([openShell('a', 'b-c'), openShell('a-b', 'c')]);
  // The terminal echoes what is typed, so the sum is left to the shell: got ü2 can only be its
  // answer, not the echo.
  one.shell.write('X=1; echo "got ü$((X + 1))"\r');
  await eventually(() => expect(one.viewer.text).toContain('got ü2'));
  await eventually(async () => {
    // The size has a way of its own to the shell.
    one.shell.write('stty size\r');
    await sleep(200);
    // stty tells rows before columns, so resize(90, 20) comes out as 20 90.
    expect(one.viewer.text).toContain('20 90');
  });
  expect(other.viewer.text).not.toContain('got');

  // Hiding must leave the shell running. The second viewer gets the earlier screen, and X still
  // has its value, which a new shell wouldn't know.
  one.shell.hide();
  const again = await openShell('a', 'b-c');
  await eventually(() => expect(again.viewer.text).toContain('got ü2'));
  again.shell.write('echo "still $X"\r');
  await eventually(() => expect(again.viewer.text).toContain('still 1'));

  // A shell that exits sends a status before its connection closes, so no loss is reported.
  again.shell.write('exit\r');
  await eventually(() => expect(again.viewer.hasEnded).toBe(true));
  expect(again.viewer.text).not.toContain('lost');
  // X is unset in a new shell, which makes the sum 5; the former shell would have answered 6.
  const next = await openShell('a', 'b-c');
  await eventually(async () => {
    // What is typed before a shell has started can be lost.
    next.shell.write('echo "new $((X + 5))"\r');
    await sleep(200);
    expect(next.viewer.text).toContain('new 5');
  });
});

test('a pod that has taken the name of another begins with an empty terminal', async () => {
  const { cluster, putPod, openShell } = await start();
  putPod('db-0', 'main');
  const { viewer, shell } = await openShell('db-0', 'main');
  shell.write('echo "for$((1))mer"\r');
  await eventually(() => expect(viewer.text).toContain('for1mer'));
  cluster.remove('pods', 'db-0');
  putPod('db-0', 'main');
  const next = await openShell('db-0', 'main');
  expect(next.viewer.text).not.toContain('for1mer');
});

test('a terminal tells that the connection to its shell was lost', async () => {
  const { cluster, putPod, openShell } = await start();
  putPod('web', 'main');
  const { viewer } = await openShell('web', 'main');
  // The connection closes without a status here, and that is what makes the shell's close handler
  // write the message.
  cluster.cutConnections();
  await eventually(() => expect(viewer.hasEnded).toBe(true));
  expect(viewer.text).toContain('The connection to this shell was lost.');
});

test('a switch of the context ends its shells and logs', async () => {
  const { client, cluster, putPod, openShell, readLog } = await start();
  putPod('web', 'main');
  cluster.log('web', 'before');
  const [{ viewer, shell }, log] = await Promise.all([openShell('web', 'main'), readLog('web')]);
  shell.write('echo ready\r');
  // The shell's text is joined before the log's, so the pattern matches only when both have
  // arrived.
  await eventually(() => expect([viewer.text, log.text].join()).toMatch(/ready[\s\S]*before/));
  await client.setContext('b');
  await eventually(() => expect(viewer.hasEnded).toBe(true));
  cluster.log('web', 'after');
  await client.setContext('a');
  const newLog = await readLog('web');
  // The new log knows no earlier line and begins with the first one. Waiting for it also gives the
  // old log time to show a line that it should no longer get.
  await eventually(() => expect(newLog.text).toBe('before\nafter\n'));
  expect(log.text).toBe('before\n');
});

test('of a long log only what the terminal keeps is sent', async () => {
  const { cluster, putPod, readLog } = await start();
  putPod('web', 'main');
  for (let line = 1; line <= 2000; line++) cluster.log('web', `line ${line}`);
  const log = await readLog('web');
  await eventually(() => expect(log.text).toContain('line 2000\n'));
  // Of 2000 lines, 501 to 2000 are left: the 1500 that tailLines asks for, which is the scrollback
  // plus MOST_ROWS.
  expect(log.text.split('\n', 1)).toEqual(['line 501']);
});

test.each([false, true])('a log goes on behind its past, also in frames: %s', async areFramed => {
  const { client, cluster, putPod } = await start();
  cluster.logs.areFramed = areFramed;
  putPod('web', 'main');
  // With a size that is no text.
  const lines = ['ü'.repeat(100), 'second'];
  for (const line of lines) cluster.log('web', line);
  const past = await client.logs.readPast('web', 'main', scope);
  expect(past.replace(/^\S+ /gm, '')).toBe(`${lines.join('\n')}\n`);
  // Known lines are told from new ones by their times, so the third needs a later one than the
  // second.
  await sleep(5);
  cluster.log('web', 'third');
  let text = '';
  // The last line's time is what stands before its first space. Given as the after argument, it
  // keeps both past lines from being told again.
  const [after] = past.trimEnd().split('\n').at(-1)?.split(' ') ?? [];
  const callback = (piece: string) => (text += piece);
  await client.logs.readPodLog('web', 'main', scope, callback, new AbortController().signal, after);
  cluster.log('web', 'ö'.repeat(100));
  await eventually(() => expect(text).toBe(`third\n${'ö'.repeat(100)}\n`));
});

test('a log goes through each run of a container that crashes', async () => {
  const { cluster, putPod, run, readLog } = await start();
  putPod('web', 'main');
  cluster.log('web', 'first');
  const log = await readLog('web');
  await eventually(() => expect(log.text).toBe('first\n'));
  run(0, { terminated: { exitCode: 1 } });
  run(1, { running: {} });
  cluster.log('web', 'second');
  await eventually(() => expect(log.text).toBe('first\nsecond\n'));
  // It ran only while nobody looked.
  cluster.log('web', 'third');
  // Nothing is running now, but 2 restarts are more than the 1 that was noted for the run before,
  // so awaitRun answers and the log is opened.
  run(2, { waiting: { reason: 'CrashLoopBackOff' } });
  await eventually(() => expect(log.text).toBe('first\nsecond\nthird\n'));
});

test('the last words of a container that crashes while the connection is broken come before those of the next run', async () => {
  const { cluster, putPod, run, readLog } = await start();
  putPod('web', 'main');
  cluster.log('web', 'before');
  run(1, { running: {} });
  cluster.log('web', 'first');
  const log = await readLog('web');
  await eventually(() => expect(log.text).toBe('first\n'));
  await cluster.disconnect();
  cluster.log('web', 'no database');
  // This also sets the end of the first run. Rounded down to a second and with a second added, it
  // is later than the last line received, so openRest reads the previous run first. It then sets
  // restarts to -1, so that the current run, with 2, counts as the next.
  run(2, { running: {} });
  await sleep(5);
  cluster.log('web', 'second');
  await cluster.connect();
  await eventually(() => expect(log.text).toBe('first\nno database\nsecond\n'));
  // Shows that the current run is followed, not just read once.
  cluster.log('web', 'live');
  await eventually(() => expect(log.text).toBe('first\nno database\nsecond\nlive\n'));
});

test('a log whose connection has died without a word goes on, and a silent one isn’t opened again', async () => {
  // Only intervals are faked, so the check for silence is moved by hand while the pauses before
  // reopening and the sleeps here take real time.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  onTestFinished(() => void vi.useRealTimers());
  const { cluster, putPod, readLog } = await start();
  putPod('web', 'main');
  cluster.log('web', 'before');
  const log = await readLog('web');
  await eventually(() => expect(log.text).toBe('before\n'));
  const reads = () => cluster.requests.filter(({ path }) => path.endsWith('/log'));
  vi.advanceTimersByTime(90_000);
  await eventually(() => expect(reads()).toHaveLength(2));
  // Longer than the pause of one second before a log is reopened, so a third read would have shown
  // up by now. The second was the check, which found no newer line and left the stream alone.
  await sleep(1500);
  expect(reads()).toHaveLength(2);

  cluster.closeIdleConnections();
  cluster.muteConnections();
  cluster.log('web', 'missed');
  // This time the check finds a line after the last known one, destroys the silent stream and so
  // has the log reopened.
  vi.advanceTimersByTime(90_000);
  await eventually(() => expect(log.text).toBe('before\nmissed\n'));
});

test('a log goes on after a server that has just started knew neither rights nor pods', async () => {
  const { cluster, putPod, readLog } = await start();
  putPod('web', 'main');
  cluster.log('web', 'before');
  const log = await readLog('web');
  await eventually(() => expect(log.text).toBe('before\n'));
  let refused = 0;
  // The first and second reads are refused and the third is let through, which stays below the 5
  // refusals in a row at which reopen gives up.
  cluster.refuse = ({ subresource }) =>
    subresource === 'log' && ++refused < 3 ? 'still starting' : undefined;
  cluster.cutConnections();
  cluster.log('web', 'missed');
  await eventually(() => expect(log.text).toBe('before\nmissed\n'));
  expect(refused).toBe(3);
});

// A watch would never mention this pod. The request that awaitRun makes before it has to fail,
// long before the timeout does.
test('nobody waits for the next run in a pod that is gone', async () => {
  const { client } = await start();
  const container = { namespace: 'default', podName: 'gone', containerName: 'main' };
  const paths = new ResourcePaths('');
  const run = awaitRun(client.current.forUser().client, paths, container, 0, AbortSignal.timeout(10_000));
  await expect(run).rejects.toMatchObject({ status: 404 });
});

/**
 * With Never as the policy, only the rule can bring a restart. In restarts after 0 and 42, NotIn
 * after all other codes: 1 gives false for In and true for NotIn.
 */
const rule = (operator: string) => ({
  restartPolicy: 'Never',
  restartPolicyRules: [{ action: 'Restart', exitCodes: { operator, values: [0, 42] } }],
});

test.each<[what: string, list: 'containers' | 'initContainers', fields: object, code: number, runs: boolean]>(
  [
    ['a container that always restarts', 'containers', { restartPolicy: 'Always' }, 0, true],
    ['one that does after failures, after success', 'containers', { restartPolicy: 'OnFailure' }, 0, false],
    ['one that does after the code with which it ended', 'containers', rule('In'), 42, true],
    ['one that does after other codes', 'containers', rule('In'), 1, false],
    ['one that does except after other codes', 'containers', rule('NotIn'), 1, true],
    ['one that prepares the pod', 'initContainers', {}, 0, false],
    ['one that runs beside the others', 'initContainers', { restartPolicy: 'Always' }, 0, true],
  ],
)('the next run is awaited where there will be one: %s', async (_what, list, fields, exitCode, runsAgain) => {
  const { client, cluster } = await start();
  // The pod's own policy is the opposite of what each row expects, so a row passes only when the
  // container's fields or its place in the list decide. The phase stays Running, because a
  // finished phase would settle the answer before they are looked at.
  const put = (restartCount: number, state: object) =>
    cluster.put({
      apiVersion: 'v1',
      kind: 'Pod',
      metadata: { name: 'web' },
      spec: {
        restartPolicy: runsAgain ? 'Never' : 'Always',
        containers: [],
        [list]: [{ name: 'main', ...fields }],
      },
      status: { phase: 'Running', containerStatuses: [{ name: 'main', restartCount, state }] },
    });
  put(0, { terminated: { exitCode } });
  const container = { namespace: 'default', podName: 'web', containerName: 'main' };
  const paths = new ResourcePaths('');
  const run = awaitRun(client.current.forUser().client, paths, container, 0, AbortSignal.timeout(10_000));
  // Only the watch has a fieldSelector. If the container ran before the watch was asked for, the
  // watch could begin with that state, and awaitRun would answer 1 in every row.
  const isWatched = () => cluster.requests.some(({ query }) => query.has('fieldSelector'));
  await eventually(() => expect(isWatched()).toBe(true));
  put(1, { running: {} });
  expect(await run).toBe(runsAgain ? 1 : undefined);
});

test('a log goes on where it was when the cluster is back, until it is ended', async () => {
  const { cluster, putPod, readLog } = await start();
  putPod('web', 'main');
  cluster.log('web', 'grüße');
  const log = await readLog('web');
  await eventually(() => expect(log.text).toBe('grüße\n'));
  await cluster.disconnect();
  cluster.log('web', 'missed');
  await cluster.connect();
  await eventually(() => expect(log.text).toBe('grüße\nmissed\n'));
  cluster.log('web', 'live');
  await eventually(() => expect(log.text).toBe('grüße\nmissed\nlive\n'));
  log.end.abort();
  const countReads = () => cluster.requests.filter(({ path }) => path.endsWith('/log')).length;
  // Counted after the abort, so one more read would mean that the log is still being reopened. The
  // sleep below outlasts the first pause before such a try.
  const reads = countReads();
  cluster.log('web', 'unheard');
  cluster.remove('pods', 'web');
  await sleep(1500);
  expect(countReads()).toBe(reads);
  expect(log.text).not.toContain('unheard');
});
