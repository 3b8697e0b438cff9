/*
 * Tests port forwarding from end to end: the service opens real local ports, and a test cluster
 * plays the pods behind them. Tests build their own client and cluster with start(), create
 * forwards, talk HTTP through them, and compare the answers with the errors or requests that were
 * recorded. Starting a forward already opens one connection to the pod, which the first client is
 * given. Several tests therefore ask once before they change the cluster, so that the next client
 * needs a new connection.
 */
import { once } from 'node:events';
import { connect, createServer } from 'node:net';
import { text } from 'node:stream/consumers';
import { setTimeout as sleep } from 'node:timers/promises';
import type { ForwardConfig } from '@velkor-desktop/core-api/port-forward';
import { ClusterFailure } from '@velkor-desktop/testing/cluster/ClusterFailure';
import { eventually } from '@velkor-desktop/testing/eventually';
import { takePort } from '@velkor-desktop/testing/takePort';
import { expect, onTestFinished, test, vi } from 'vitest';
import { createTestKubernetesClient } from '../../testing/cluster/createTestKubernetesClient.ts';

async function start() {
  const { client, clusters, apiSender } = await createTestKubernetesClient({ a: {}, b: {} });
  const cluster = clusters.a;
  // No status is given, so none of these pods counts as ready, and getForwardingSetup chooses
  // among all that match the selector. Both port names stand for 8080, one of them in an init
  // container that keeps running beside the main one.
  const putPod = (name: string, labels: Record<string, string>, on = cluster) =>
    on.put({
      apiVersion: 'v1',
      kind: 'Pod',
      metadata: { name, labels },
      spec: {
        containers: [{ name: 'main', image: 'one', ports: [{ name: 'http', containerPort: 8080 }] }],
        initContainers: [
          {
            name: 'proxy',
            image: 'two',
            restartPolicy: 'Always',
            ports: [{ name: 'admin', containerPort: 8080 }],
          },
        ],
      },
    });
  // It shares app=web with web-1, so a selector that lost its condition on tier would match both.
  putPod('other', { app: 'web', tier: 'test', canary: '' });
  putPod('web-1', { app: 'web', tier: 'live', stable: '' });
  const labels = { app: 'web', tier: 'live' };
  cluster.put({
    apiVersion: 'apps/v1',
    kind: 'Deployment',
    metadata: { name: 'web' },
    spec: { selector: { matchLabels: labels } },
  });
  cluster.put({
    apiVersion: 'v1',
    kind: 'Service',
    metadata: { name: 'web' },
    spec: {
      selector: labels,
      ports: [
        { port: 80, targetPort: 'http' },
        { port: 82, targetPort: 'admin' },
      ],
    },
  });
  // The forwards of a test all want this port, so a second one beside the first has to move to a
  // higher one.
  const localPort = await takePort();
  const forward = (kind: ForwardConfig['kind'], name: string, remotePort: number, contextName = 'a') =>
    client.portForwardService.createPortForward(
      { kind, name, namespace: 'default', forward: { localPort, remotePort } },
      { contextName, namespace: 'default' },
    );
  /** What the cluster's own server answers to somebody without a login, through the forward. */
  const ask = async (address = 'localhost') => {
    const socket = connect(localPort, address);
    // It has said all it wanted, and still gets its answer.
    socket.end('GET /readyz HTTP/1.1\r\nhost: web\r\nconnection: close\r\n\r\n');
    // Gives an empty string where the forward closes without an answer, and rejects where nothing
    // accepts the connection.
    return text(socket);
  };
  // Pod names in the order of the requests, repeats included: a path ending in
  // /pods/web-1/portforward gives web-1.
  const reached = () =>
    cluster.requests
      .filter(({ path }) => path.endsWith('portforward'))
      .map(({ path }) => path.split('/').at(-2));
  return { client, clusters, cluster, apiSender, putPod, localPort, forward, ask, reached };
}

test.each([
  ['pod', 'web-1', 8080],
  ['deployment', 'web', 8080],
  ['service', 'web', 80],
  // Of a sidecar.
  ['service', 'web', 82],
] as const)('the port of a %s can be used here', async (kind, name, port) => {
  const { client, forward, ask, reached } = await start();
  const config = await forward(kind, name, port);
  expect(client.portForwardService.getPortForwards()).toEqual([config]);
  expect(config.forward.remotePort).toBe(port);
  // Whichever client comes first gets the connection that was tried at the start, and the other
  // one opens its own. That makes two requests for web-1, not three.
  expect(await Promise.all([ask('127.0.0.1'), ask('::1')])).toEqual([
    expect.stringMatching(/You have reached/),
    expect.stringMatching(/You have reached/),
  ]);
  // The program may take no more connections than its clients make.
  expect(reached()).toEqual(['web-1', 'web-1']);
});

test.each([
  { key: 'tier', operator: 'In', values: ['gold', 'live'] },
  { key: 'tier', operator: 'NotIn', values: ['gold', 'test'] },
  { key: 'stable', operator: 'Exists' },
  { key: 'canary', operator: 'DoesNotExist' },
])('a deployment is told from another one with the same labels: $key $operator', async expression => {
  const { cluster, forward, reached } = await start();
  const selector = { matchLabels: { app: 'web' }, matchExpressions: [expression] };
  // Replaces the deployment from start(). In the first case the pods are listed by app=web,tier in
  // (gold,live), which leaves out the pod whose tier is test.
  cluster.put({ apiVersion: 'apps/v1', kind: 'Deployment', metadata: { name: 'web' }, spec: { selector } });
  await forward('deployment', 'web', 8080);
  expect(reached()).toEqual(['web-1']);
});

test('two ports that are forwarded at once are reached at two', async () => {
  const { localPort, forward } = await start();
  // The first call enters its forward in the list before it waits for anything, so the second
  // already finds the port taken and looks for a free one from localPort + 1.
  const forwards = await Promise.all([forward('pod', 'web-1', 8080), forward('service', 'web', 80)]);
  expect(forwards[0].forward.localPort).toBe(localPort);
  expect(forwards[1].forward.localPort).toBeGreaterThan(localPort);
});

test('a forwarded port is open to this computer only', async () => {
  const { localPort, forward } = await start();
  await forward('pod', 'web-1', 8080);
  // As the address of this computer in a network.
  await expect(once(connect(localPort, '127.0.0.2'), 'connect')).rejects.toThrow('ECONNREFUSED');
});

test('tries again when the cluster is busy for a moment', async () => {
  const { cluster, forward, ask } = await start();
  await forward('deployment', 'web', 8080);
  await ask();
  // ForwardServer gives up after three tries, so two failures are the most that a client doesn't
  // notice. The first hits the connection to the pod, the second the new look at the deployment
  // that follows.
  let failures = 2;
  cluster.beforeAnswer = ({ path }) => {
    if (!/\/(portforward|deployments\/web)$/.test(path) || !failures) return;
    failures--;
    throw new ClusterFailure(503, 'ServiceUnavailable', 'try later');
  };
  expect(await ask()).toMatch(/You have reached/);
});

test('finds the pod that has taken the place of another', async () => {
  const { cluster, putPod, forward, ask } = await start();
  await forward('deployment', 'web', 8080);
  await ask();
  // The forward still leads to web-1. Only when connecting to it is refused does it ask the
  // deployment for a pod again.
  cluster.remove('pods', 'web-1');
  putPod('web-2', { app: 'web', tier: 'live' });
  expect(await ask()).toMatch(/You have reached/);
});

/** Of the three pods to which a forward can lead by now, only the last one answers. */
async function forwardToSilentPods() {
  const started = await start();
  await started.forward('deployment', 'web', 8080);
  // Uses up the connection that was tried while web-1 still answered; otherwise the next client
  // would get its answer through that one.
  await started.ask();
  const labels = { app: 'web', tier: 'live' };
  for (const name of ['web-1', 'web-2']) {
    started.cluster.put({ apiVersion: 'v1', kind: 'Pod', metadata: { name, labels }, spec: {} });
  }
  started.putPod('web-3', labels);
  return started;
}

test('finds the pod that answers where nothing listens in others, and stays with it', async () => {
  const { ask, reached } = await forwardToSilentPods();
  // The first client finds web-1 silent. The second looks for the pod after it, (0 + 1) % 3 = 1,
  // which is web-2, and finds that silent too; the third gets to web-3. As web-3 isn't marked as
  // silent, the fourth goes there without another search. The additional web-1 at the front of the
  // list comes from the start of the forward.
  const answers = [await ask(), await ask(), await ask(), await ask()];
  expect(answers.map(Boolean)).toEqual([false, false, true, true]);
  expect(reached()).toEqual(['web-1', 'web-1', 'web-2', 'web-3', 'web-3']);
});

test('several connections at once try no silent pod again', async () => {
  const { cluster, ask } = await forwardToSilentPods();
  // In the second round both clients look for a pod, and each gets its own target object for
  // web-2. The late failure must still mark the target in use as silent, which is why
  // ForwardServer compares pod names there. If it marked its own object instead, the third round
  // could go to web-2 again.
  let connections = 0;
  // The first of two hears last that nothing listens.
  cluster.beforeAnswer = ({ path }) => path.endsWith('/portforward') && connections++ % 2 === 0 && sleep(200);
  const askTwice = () => Promise.all([ask(), ask()]);
  await askTwice();
  await askTwice();
  expect((await askTwice()).map(Boolean)).toEqual([true, true]);
});

test('a broken connection harms nothing, and a switch of the context ends all', async () => {
  const { client, clusters, apiSender, localPort, forward, ask, putPod } = await start();
  const { id } = await forward('pod', 'web-1', 8080);
  // As the first client, it takes the connection that was tried at the start, so the following ask
  // has to open another one.
  const broken = connect(localPort, 'localhost');
  await once(broken, 'connect');
  broken.resetAndDestroy();
  expect(await ask()).toMatch(/You have reached/);

  const open = connect(localPort, 'localhost');
  await once(open, 'connect');
  // A change of the namespace leaves the forwards alone; the service ends them only when the
  // context is left.
  await client.setCurrentNamespace('other');
  expect(client.portForwardService.getPortForwards()).toHaveLength(1);
  await client.setContext('b');
  await once(open, 'close');
  await expect(ask()).rejects.toMatchObject({ code: 'ECONNREFUSED' });
  expect(apiSender.dataOf('kubernetes-port-forwards-update').at(-1)).toEqual([]);
  expect(() => client.portForwardService.deletePortForward({ id })).toThrow(`with id ${id} not found`);

  // What was connected to the former cluster must not find itself in this one.
  putPod('web-1', {}, clusters.b);
  // The service remembers which context a local port has led to even after the forward has ended,
  // so b gets a higher port although the wanted one is free.
  const { forward: other } = await forward('pod', 'web-1', 8080, 'b');
  expect(other.localPort).toBeGreaterThan(localPort);
  await client.setContext('a');
  // Back in a, the remembered context is the current one again and no forward holds the port, so
  // it can be reused.
  expect((await forward('pod', 'web-1', 8080)).forward.localPort).toBe(localPort);
});

test('what has gone wrong stands beside the port until somebody gets an answer', async () => {
  const { client, cluster, putPod, forward, ask } = await start();
  await forward('pod', 'web-1', 8080);
  await ask();
  cluster.put({ apiVersion: 'v1', kind: 'Pod', metadata: { name: 'web-1' }, spec: {} });
  expect(await ask()).toBe('');
  // Read anew at each call, because the service sets and clears the error while the forward goes
  // on. The first data from the pod clears it.
  const error = () => client.portForwardService.getPortForwards()[0]?.error;
  await eventually(() => expect(error()).toContain('nothing listens there'));
  putPod('web-1', {});
  expect(await ask()).toMatch(/You have reached/);
  expect(error()).toBeUndefined();
});

test('who connects and goes at once leaves no connection in the pod', async () => {
  const { cluster, localPort, forward } = await start();
  await forward('pod', 'web-1', 8080);
  // Only intervals are faked, as the check for silent clients runs on one. Sockets and the waiting
  // in the test go on in real time.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  onTestFinished(() => void vi.useRealTimers());
  connect(localPort, 'localhost').end();
  await eventually(() => expect(cluster.streamCount).toBe(1));
  // The check starts once the end of the client has reached the pod's stream, at a moment the test
  // can't see. Moving the clock in steps of a second, again and again, gets past the 10 seconds of
  // silence whenever they begin.
  await eventually(() => {
    vi.advanceTimersByTime(1000);
    expect(cluster.streamCount).toBe(0);
  });
});

test('a forward that can’t start leaves nothing behind', async () => {
  const { client, cluster, localPort, forward } = await start();
  await expect(forward('pod', 'gone', 80)).rejects.toThrow('pods "gone" not found');
  await expect(forward('service', 'web', 81)).rejects.toThrow(
    'Failed to map remote port to target Service port.',
  );
  // The cluster accepts the connection first and reports the silent port a moment later. The
  // forward waits up to 300 ms for that before it counts as started.
  await expect(forward('pod', 'web-1', 81)).rejects.toThrow('nothing listens there');
  cluster.refuse = ({ subresource, verb }) =>
    subresource === 'portforward' && verb === 'get' ? 'it may only be created' : undefined;
  await expect(forward('pod', 'web-1', 8080)).rejects.toThrow('needs the verb "get" on "pods/portforward"');
  cluster.refuse = () => undefined;
  for (const [refusal, message] of [
    ['denied by a webhook', /denied by a webhook$/],
    // As newer clusters refuse who may only get it.
    ['pods "web-1" is forbidden: ', 'needs the verb "create" on "pods/portforward"'],
  ] as const) {
    cluster.beforeAnswer = ({ path }) => {
      if (path.endsWith('/portforward')) throw new ClusterFailure(403, 'Forbidden', refusal);
    };
    await expect(forward('pod', 'web-1', 8080)).rejects.toThrow(message);
  }
  cluster.beforeAnswer = () => undefined;
  const server = createServer().listen(localPort, 'localhost');
  onTestFinished(() => void server.close());
  await once(server, 'listening');
  // Only ports of the service's own forwards, or of another context, are exchanged for a higher
  // one. A port that another program holds makes the start fail.
  await expect(forward('pod', 'web-1', 8080)).rejects.toThrow(`Port ${localPort} is already in use.`);
  // Forwards are listed while they still start, so each failed attempt above has to take its entry
  // out again.
  expect(client.portForwardService.getPortForwards()).toEqual([]);
});
