/*
 * Drives the extension against a Docker engine, from the form's values to the containers, the
 * kubeconfig and the telemetry that a creation leaves. One engine serves the whole file. Its
 * containers are removed after each test, since several tests compare the full list of containers,
 * while the images that tests commit stay. Each test calls `startExtension` for an extension of
 * its own and then acts through the factory, the connections, the commands or fired events. The
 * extension learns of containers by events and searches, so changes of a connection are awaited
 * with `eventually` and not expected at once.
 */
import { once } from 'node:events';
import { readdir, readFile, writeFile } from 'node:fs/promises';
import { createServer } from 'node:net';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import {
  CancellationTokenSource,
  commands,
  containerEngine,
  provider,
  window,
} from '@velkor-desktop/api/testing/module';
import type { ResourceKind } from '@velkor-desktop/testing/cluster/ResourceKind';
import { TestCluster } from '@velkor-desktop/testing/cluster/TestCluster';
import { writeKubeconfig } from '@velkor-desktop/testing/cluster/writeKubeconfig';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import type { DockerEngine } from '@velkor-desktop/testing/DockerEngine';
import { eventually } from '@velkor-desktop/testing/eventually';
import { listen } from '@velkor-desktop/testing/listen';
import { startDockerEngine } from '@velkor-desktop/testing/startDockerEngine';
import { startReleaseServer } from '@velkor-desktop/tool-installer/testing/startReleaseServer';
import { afterAll, afterEach, beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { kindProgram } from './testing/kindProgram.ts';
import { startExtension } from './testing/startExtension.ts';

const rbac = { group: 'rbac.authorization.k8s.io', version: 'v1' };
/** What the ingress controller needs beside the kinds that the test's cluster has. */
const KINDS: ResourceKind[] = [
  { ...rbac, kind: 'ClusterRole', plural: 'clusterroles', isClusterWide: true },
  { ...rbac, kind: 'ClusterRoleBinding', plural: 'clusterrolebindings', isClusterWide: true },
  { ...rbac, kind: 'Role', plural: 'roles' },
  { ...rbac, kind: 'RoleBinding', plural: 'rolebindings' },
];

/**
 * Set in `beforeAll`, so only hooks, tests and the helpers they call can use it, not code that
 * runs while the module loads.
 */
let engine: DockerEngine;

beforeAll(async () => {
  engine = await startDockerEngine();
});
afterAll(() => engine.dispose());
afterEach(async () => {
  // Stopped containers count too, because they keep their names: a leftover `demo-control-plane`
  // would make the next creation of `demo` fail.
  const containers = await engine.docker('ps', '--all', '--quiet');
  // `docker rm` fails without arguments, hence the check. The output has one id in each line, so
  // "a1\nb2" becomes two arguments.
  if (containers) await engine.docker('rm', '--force', ...containers.split('\n'));
});

/**
 * The given values come after the defaults and replace them. The prefix is put on last, so a test
 * writes `'http.port': '80'` and the factory gets `'kind.cluster.creation.http.port': '80'`. Ports
 * are text, as a form gives them.
 */
const parameters = (values: Record<string, unknown> = {}): Record<string, unknown> =>
  Object.fromEntries(
    Object.entries({
      name: 'demo',
      provider: 'docker',
      'http.port': '9090',
      'https.port': '9443',
      ...values,
    }).map(([key, value]) => [`kind.cluster.creation.${key}`, value]),
  );

/**
 * Commits a container that has never run. Docker keeps the container's command as the default one
 * of the image, so a node made from it runs that command instead of what a real node would.
 */
async function createNodeImage(name: string, ...command: string[]): Promise<void> {
  const container = await engine.docker('create', 'busybox', ...command);
  await engine.docker('commit', container, name);
  // The container has to go at once, since tests that list all containers would otherwise find it
  // beside the nodes.
  await engine.docker('rm', container);
}

/**
 * New mocks at each call, so that what one action logs can't satisfy an expectation about another.
 */
const createLogger = () => ({ log: vi.fn(), warn: vi.fn(), error: vi.fn() });
const createContext = () => ({ log: createLogger() });

/** Answers for the nodes of new clusters. */
async function startKubernetes(): Promise<TestCluster> {
  const cluster = await TestCluster.start({ kinds: KINDS });
  // Registered right after the start, so that the cluster is also disposed of if a later step of
  // this helper fails.
  onTestFinished(() => cluster.dispose());
  const file = join(await createTemporaryFolder(), 'config');
  await writeKubeconfig(file, { any: { cluster } });
  vi.stubEnv('KIND_TEST_CLUSTER', file);
  return cluster;
}

/**
 * Kubernetes writes the status of a condition as the text 'True' or 'False', not as a boolean.
 */
const ready = (isReady: boolean) => ({ conditions: [{ type: 'Ready', status: isReady ? 'True' : 'False' }] });

/**
 * The pod is ready from the moment it exists. A test thus holds the creation back by leaving a pod
 * out, not by changing its status.
 */
function putPod(cluster: TestCluster, name: string, labels: Record<string, string>): void {
  const metadata = { name, namespace: 'kube-system', labels };
  const spec = { containers: [{ name: 'main', image: name }] };
  cluster.put({ apiVersion: 'v1', kind: 'Pod', metadata, spec, status: ready(true) });
}

test('a created cluster is a connection that is stopped, started, given images, and deleted', async () => {
  const { api, kind, kubeconfig, temporaryFolder } = await startExtension(engine);
  expect(kind.warnings).toEqual([]);
  await kind.kubernetesFactory?.create?.(parameters(), createLogger());
  // The creation may resolve before the search has found the new container. The thrown error makes
  // `eventually` try again.
  const connection = await eventually(() => {
    const [found] = kind.kubernetesConnections;
    if (!found) throw new Error('The cluster is not shown');
    return found;
  });
  const address = await engine.docker('port', 'demo-control-plane', '6443');
  const endpoint = { apiURL: address.replace('127.0.0.1', 'https://localhost') };
  expect([connection.name, connection.status(), connection.endpoint]).toEqual(['demo', 'started', endpoint]);
  expect(kind.version).toBe('0.30.0');

  await connection.lifecycle?.stop?.(createContext());
  await eventually(() => expect(connection.status()).toBe('stopped'));
  // A stopped container publishes no port, so the address has to be remembered from the time when
  // the node ran.
  expect(connection.endpoint).toEqual(endpoint);
  const image = { id: 'sha256:1', engineId: 'test.one', name: 'busybox', tag: 'latest' };
  // The only cluster is stopped here, and a stopped node can't take an image.
  await expect(commands.executeCommand('kind.image.move', image)).rejects.toThrow(
    'No Kind clusters to push to',
  );
  const context = createContext();
  await connection.lifecycle?.start?.(context);
  await eventually(() => expect(connection.status()).toBe('started'));
  // What the node prints while it starts has to reach the logger of this very call, which is why
  // the context is kept in a variable.
  await eventually(() =>
    expect(context.log.log).toHaveBeenCalledWith(expect.stringContaining('Reached target')),
  );

  await commands.executeCommand('kind.image.move', image);
  // Exactly one message: the push that was refused above must not have announced a success.
  expect(api.callsOf('window.showInformationMessage')).toEqual([
    ['Image busybox pushed to Kind cluster: demo'],
  ]);
  // The refused push may have set this key as well, so only the last two values count: the image's
  // id while it is being pushed, then an empty list.
  expect(
    api
      .callsOf('context.setValue')
      .filter(([key]) => key === 'imagesPushInProgressToKind')
      .slice(-2),
  ).toEqual([
    ['imagesPushInProgressToKind', ['sha256:1']],
    ['imagesPushInProgressToKind', []],
  ]);
  // An archive of `docker save` has a `manifest.json`, so finding it shows that the image itself
  // has reached the node.
  expect(await engine.docker('exec', 'demo-control-plane', 'tar', '-tf', '/images.tar')).toContain(
    'manifest.json',
  );
  // What the creation and the push have written for `kind` to read is gone again.
  expect(await readdir(temporaryFolder)).toEqual([]);

  // Nothing follows the event that tells of it.
  await engine.docker('kill', 'demo-control-plane');
  // The node was killed behind the extension's back, so the status can only have changed through
  // the engine's event. The deletion below then has to cope with a cluster that isn't running.
  await eventually(() => expect(connection.status()).toBe('stopped'));
  await connection.lifecycle?.delete?.(createLogger());
  await eventually(() => expect(kind.kubernetesConnections).toEqual([]));
  expect(await readFile(kubeconfig, 'utf-8')).not.toContain('kind-demo');
});

// The cluster is brought up piece by piece while the creation waits: first the node becomes ready,
// then the last system pod appears. That is why the creation isn't awaited until the end.
test('the ingress controller comes once the cluster can run it, also when the user cancels meanwhile', async () => {
  const { api, kind } = await startExtension(engine);
  const cluster = await startKubernetes();
  const node = { apiVersion: 'v1', kind: 'Node', metadata: { name: 'demo-control-plane' } };
  cluster.put({ ...node, status: ready(false) });
  putPod(cluster, 'scheduler', { component: 'kube-scheduler' });
  putPod(cluster, 'controller-manager', { component: 'kube-controller-manager' });
  const logger = createLogger();
  const cancellation = new CancellationTokenSource();
  const creation = kind.kubernetesFactory?.create?.(
    parameters({ ingress: true }),
    logger,
    cancellation.token,
  );
  // A watch request shows which step the creation has reached. The expectation fails until the
  // request has come, so it is used within `eventually`.
  const isWatched = (path: string): void => {
    expect(cluster.requests.some(request => request.path === path && request.query.has('watch'))).toBe(true);
  };
  await eventually(() => isWatched('/api/v1/nodes'));
  expect(logger.log).not.toHaveBeenCalledWith('Nodes ready');
  // By now `kind` has finished and only the ingress controller is missing. `createCluster` doesn't
  // hand the token on to that step, so the cancellation must not end it.
  cancellation.cancel();
  cluster.put({ ...node, status: ready(true) });
  await eventually(() => isWatched('/api/v1/namespaces/kube-system/pods'));
  // Scheduler and controller manager are ready, but no DNS pod exists yet, so nothing of the
  // ingress controller may have been installed.
  expect(cluster.list('daemonsets')).toEqual([]);
  // Also when the cluster is away for a moment.
  cluster.cutConnections();
  // The watch was cut just before, so this pod may appear while nobody is listening. The creation
  // has to find it once it connects again, or the next line never ends.
  putPod(cluster, 'coredns', { 'k8s-app': 'kube-dns' });
  await creation;
  expect(cluster.list('daemonsets').map(({ metadata }) => metadata.name)).toEqual(['envoy']);
  expect(api.telemetry).toEqual([
    {
      event: 'createCluster',
      data: expect.objectContaining({ provider: 'docker', ingressController: true }),
    },
  ]);
});

// Three creations under one name: the first fails in the node, the second succeeds, the third
// meets the second one's cluster.
test('a failed creation says what kind has said', async () => {
  const { api, kind } = await startExtension(engine);
  const create = (values = {}) => kind.kubernetesFactory?.create?.(parameters(values));
  // The command `false` ends at once, so the node stops before it can report that it is up.
  await createNodeImage('broken', 'false');
  await expect(create({ controlPlaneImage: 'broken' })).rejects.toThrow('Reached target');
  // Succeeds only if the failed attempt has left no cluster named `demo`.
  await create();
  // The flag `s` lets the dot match line breaks, as the output of `kind` can have several lines
  // before the part that matters.
  await expect(create()).rejects.toThrow(/^Failed to create kind cluster. .*already exist/s);
  // Of an error the application sends only the kind.
  expect(api.telemetry.at(-1)?.data?.error).toBeInstanceOf(Error);
});

test('a cluster comes where the user wants it, of several Velkor engines', async () => {
  const { kind } = await startExtension(engine, { engines: { here: 'velkor' } });
  // This provider has no connection yet, so the first creation finds a single engine of the type
  // and needs no choice.
  const elsewhere = provider.createProvider({ id: 'elsewhere', name: 'Elsewhere', status: 'started' });
  const create = () => kind.kubernetesFactory?.create?.(parameters({ provider: 'velkor' }));
  await create();
  await eventually(() => expect(kind.kubernetesConnections).toHaveLength(1));
  await kind.kubernetesConnections[0]?.lifecycle?.delete?.(createLogger());
  // The name `demo` must be free again on this engine, because the creations below use it too.
  expect(await engine.docker('ps', '--all', '--quiet')).toBe('');

  // Nothing listens at this socket. A creation that is led there fails and names the path, which
  // proves which engine was taken.
  elsewhere.registerContainerProviderConnection({
    ...{ name: 'there', type: 'velkor', status: () => 'started' },
    endpoint: { socketPath: '/there.sock' },
  });
  // Stands in for the user: picks the item with this label. The items may come as a promise, hence
  // the `await`.
  const pick = (name: string) => {
    window.showQuickPick = async items =>
      (await items).find(item => typeof item === 'object' && item.label === name);
  };
  pick('there');
  await expect(create()).rejects.toThrow('/there.sock');
  pick('here');
  await create();
  expect(await engine.docker('ps', '--format', '{{.Names}}')).toBe('demo-control-plane');
  // A list closed without a choice gives undefined. The creation has to end then, and not fall
  // back to one of the engines.
  window.showQuickPick = async () => undefined;
  await expect(create()).rejects.toThrow('Execution cancelled');
});

test('a cancelled creation leaves nothing behind, and takes no cluster that was there', async () => {
  const { kind, kubeconfig } = await startExtension(engine);
  // A cluster of that name on another engine.
  await writeFile(kubeconfig, 'contexts: [{ name: kind-demo, context: { cluster: far, user: far } }]');
  // With `--all`, so that a node which was merely stopped would still be noticed.
  const names = () => engine.docker('ps', '--all', '--format', '{{.Names}}');
  // This node stays up but never reports that it is ready, so `kind` keeps waiting until the test
  // cancels.
  await createNodeImage('never-ready', 'sleep', '1000');
  const cancellation = new CancellationTokenSource();
  const create = (values: object = {}) =>
    kind.kubernetesFactory?.create?.(parameters({ ...values }), createLogger(), cancellation.token);
  const creation = create({ controlPlaneImage: 'never-ready' });
  // The creation could reject while the container is still awaited, and a rejection without a
  // handler fails the run. The promise itself stays rejected, so the expectation below still sees
  // it.
  creation?.catch(() => {});
  // Cancelling sooner might leave nothing to tidy up. With the container there, the test reaches
  // the deletion.
  await eventually(async () => expect(await names()).toBe('demo-control-plane'));
  cancellation.cancel();
  await expect(creation).rejects.toThrow('Execution cancelled');
  expect(await names()).toBe('');
  // The context `kind-demo` in the user's file belongs to the other cluster. The deletion is given
  // a kubeconfig in the temporary folder, so this entry survives.
  expect(await readFile(kubeconfig, 'utf-8')).toContain('far');

  // Made without the token, which is cancelled already. The next creation uses that token and so
  // fails, but must not delete this cluster of the same name.
  await kind.kubernetesFactory?.create?.(parameters());
  await expect(create()).rejects.toThrow('Execution cancelled');
  expect(await names()).toBe('demo-control-plane');
});

test('a creation can be cancelled although the engine doesn’t answer', async () => {
  const { kind } = await startExtension(engine);
  const socketPath = join(await createTemporaryFolder(), 'hangs.sock');
  // Accepts connections and never answers, like an engine that hangs.
  const server = createServer().listen(socketPath);
  onTestFinished(() => void server.close());
  // Listened for before the creation begins, as an event that has passed can't be awaited any
  // more.
  const connected = once(server, 'connection');
  provider
    .createProvider({ id: 'hanging', name: 'Hanging', status: 'started' })
    .registerContainerProviderConnection({
      ...{ name: 'hanging', type: 'velkor', status: () => 'started' },
      endpoint: { socketPath },
    });
  const cancellation = new CancellationTokenSource();
  const creation = kind.kubernetesFactory?.create?.(
    parameters({ provider: 'velkor' }),
    createLogger(),
    cancellation.token,
  );
  // Once the connection is there, something is waiting for the engine's answer, so the
  // cancellation comes in the middle of a request.
  const [socket] = await connected;
  // `close` ends a server only when its connections have ended, so the socket has to be destroyed
  // too.
  onTestFinished(() => socket.destroy());
  cancellation.cancel();
  await expect(creation).rejects.toThrow('Execution cancelled');
});

test('without kind the user is asked, and gets the latest one', async () => {
  const server = await startReleaseServer();
  vi.stubEnv('VELKOR_DESKTOP_RELEASES_URL', server.address);
  // The releases call x64 `amd64`, while other names of Node.js are kept: `kind-linux-amd64`, but
  // `kind-linux-arm64`.
  const asset = `kind-${process.platform}-${process.arch === 'x64' ? 'amd64' : process.arch}`;
  server.addProgram('kubernetes-sigs/kind', 'v0.30.0', asset, kindProgram(), '.sha256sum');
  const { api, kind } = await startExtension(engine, { hasKind: false });
  const create = () => kind.kubernetesFactory?.create?.(parameters());
  // Nobody has agreed to an installation yet, so the creation has to fail and not download
  // anything unasked.
  await expect(create()).rejects.toThrow('Unable to create kind cluster. No kind cli detected');
  window.showInformationMessage = async () => 'Confirm';
  await create();
  await eventually(() => expect(kind.kubernetesConnections).toHaveLength(1));
  expect(api.cliTools[0]).toMatchObject({ version: '0.30.0', installationSource: 'extension' });
});

test('uses a kind that was installed in a terminal meanwhile', async () => {
  const { kind } = await startExtension(engine, { hasKind: false });
  const create = () => kind.kubernetesFactory?.create?.(parameters());
  await expect(create()).rejects.toThrow('No kind cli detected');
  // A program in a folder of PATH is found by its name. It must be executable, hence the mode, and
  // the same running extension has to notice it at the next creation.
  const [folder = ''] = process.env.PATH?.split(':') ?? [];
  await writeFile(join(folder, 'kind'), kindProgram(), { mode: 0o755 });
  await create();
  await eventually(() => expect(kind.version).toBe('0.30.0'));
});

test('a cluster of several nodes is shown once, and each of two with one name', async () => {
  // Both connections lead to the same Docker engine, so the one cluster `big` is found twice, with
  // the same address.
  const { api, kind, stop } = await startExtension(engine, { engines: { one: 'docker', two: 'velkor' } });
  // Nodes are made by hand, with the labels by which a cluster is recognised. `sleep` as the first
  // process of a container ignores the usual stop signal, and Docker would wait seconds before
  // killing it, hence KILL.
  const create = (name: string, role: string, ...options: string[]) =>
    engine.docker(
      ...['create', '--stop-signal=KILL', `--name=${name}`, `--label=io.x-k8s.kind.role=${role}`],
      ...['--label=io.x-k8s.kind.cluster=big', ...options, 'busybox', 'sleep', '1000'],
    );
  // The host port is left empty between the colons, so Docker chooses a free one.
  await create('big-control-plane', 'control-plane', '--publish=127.0.0.1::6443');
  await create('big-worker', 'worker');
  await engine.docker('start', 'big-worker', 'big-control-plane');
  // The port is only known of a node that runs: whoever knows it has found both.
  const address = await engine.docker('port', 'big-control-plane', '6443');
  const apiURL = address.replace('127.0.0.1', 'https://localhost');
  await eventually(() =>
    expect(kind.kubernetesConnections.map(({ endpoint }) => endpoint.apiURL)).toEqual([apiURL, apiURL]),
  );
  const names = () => kind.kubernetesConnections.map(({ name }) => name).toSorted();
  // One keeps the plain name and the other gets an addition in brackets. Which of them comes first
  // isn't fixed, so the names are sorted.
  expect(names()).toEqual(['big', expect.stringMatching(/^big \(.+\)$/)]);
  const [connection] = kind.kubernetesConnections;
  await connection?.lifecycle?.stop?.(createContext());
  // Without `--all` only running containers are listed: stopping the cluster has to stop the
  // worker as well as the control plane.
  expect(await engine.docker('ps', '--quiet')).toBe('');

  const offered = vi.fn(async () => undefined);
  window.showQuickPick = offered;
  await connection?.lifecycle?.start?.(createContext());
  await eventually(() =>
    expect(kind.kubernetesConnections.map(({ status }) => status())).toEqual(['started', 'started']),
  );
  await commands.executeCommand('kind.image.move', { id: '1', engineId: 'test.one', name: 'busybox' });
  // With two running clusters the user has to choose, and both are offered under the names that
  // tell them apart.
  expect(offered.mock.calls).toMatchObject([[[{ label: 'big' }, { label: /^big/ }], {}]]);

  stop();
  expect(kind.kubernetesConnections).toEqual([]);
  // An event can still arrive after the stop. The test ends with one, so that an error in handling
  // it would show.
  api.fire('containerEngine.onEvent', { Type: 'container', status: 'start', id: '' });
});

test('shows clusters although an engine says no more of its containers', async () => {
  const { api, kind } = await startExtension(engine);
  // Never resolves. The clusters have to appear from the list of containers alone.
  containerEngine.inspectContainer = () => new Promise(() => {});
  // The second cluster matters: it appears only if the unanswered question about the first doesn't
  // hold up later searches.
  for (const name of ['one', 'two']) {
    const label = `--label=io.x-k8s.kind.cluster=${name}`;
    await engine.docker('run', '--detach', '--stop-signal=KILL', label, 'busybox', 'sleep', '1000');
    await eventually(() => expect(kind.kubernetesConnections.map(({ name }) => name)).toContain(name));
  }

  // The containers still run, so the engine sends no event of a removal. The list is emptied and
  // the event fired by hand.
  containerEngine.listContainers = async () => [];
  const event = { Type: 'container', status: 'remove', id: '1', Actor: { ID: '1', Attributes: {} } };
  api.fire('containerEngine.onEvent', event);
  await eventually(() => expect(kind.kubernetesConnections).toEqual([]));
});

test('an engine on which much happens is not asked for clusters each time', async () => {
  const { api } = await startExtension(engine);
  const list = vi.fn(async () => []);
  // Replaced after the start, so that the count is about the events below.
  containerEngine.listContainers = list;
  for (let time = 0; time < 50; time++) {
    api.fire('containerEngine.onEvent', { Type: 'container', status: 'start', id: '1' });
    await sleep(10);
  }
  // 50 events come at least 10 ms apart. Fewer than 25 listings means that one search answers for
  // more than two events on average.
  expect(list.mock.calls.length).toBeLessThan(25);
});

test('the form says what would fail, before it does', async () => {
  const { kind } = await startExtension(engine);
  // Holds a port that is really in use, for the audit to run into.
  const taken = await listen(createServer());
  // Turns each record into text such as "error: HTTP Port …", so that type and wording are
  // compared together.
  const audit = async (values: Record<string, unknown>) => {
    const result = await kind.auditor?.auditItems(parameters(values));
    // How much memory the machine has is its own affair.
    return result?.records
      .filter(({ type }) => type !== 'info')
      .map(({ type, record }) => `${type}: ${record}`);
  };
  expect(await audit({ 'http.port': String(taken), 'https.port': '39999' })).toEqual([
    expect.stringMatching(
      `^error: HTTP Port ${taken} is not available. Please use next available port \\d+.$`,
    ),
  ]);
  // The list is compared as a whole: equal ports give this one error and no second one about
  // either port.
  expect(await audit({ 'http.port': '39999', 'https.port': '39999' })).toEqual([
    'error: HTTP and HTTPS ports must be different. Currently both are set to 39999.',
  ]);
  expect(await audit({ 'https.port': '999999' })).toContain(
    'error: Invalid HTTPS Port 999999.\nPlease enter a port number between 0 and 65535.',
  );
  // The port is taken here as well, yet no error comes: with a config file of the user's own,
  // `kind` doesn't get the ports of the form. The image has no digest, which is worth a warning
  // only.
  expect(
    await audit({ configFile: '/mine', controlPlaneImage: 'node:1', 'http.port': String(taken) }),
  ).toEqual([
    expect.stringMatching(/^warning: .*@sha256/),
    expect.stringMatching(/^warning: By specifying a config file/),
  ]);
});
