/*
 * Runs ContextsManager, and in the last test ContextsStateManager, against test clusters that
 * answer over real connections. A cluster is started, kubeconfigOf makes a kubeconfig that leads
 * to it, update() hands that to the manager, and follow() gathers what a page would be told.
 * Trouble is then caused at the cluster or in a small shell script that plays the login program.
 * Results come at their own time, so they are polled for; that something doesn't happen is checked
 * after a sleep. What a test starts is registered for disposal where it is created, so that it
 * also ends when the test fails.
 */
import { existsSync } from 'node:fs';
import { readFile, writeFile } from 'node:fs/promises';
import { connect, createServer } from 'node:net';
import { join } from 'node:path';
import { pipeline } from 'node:stream';
import { setTimeout as sleep } from 'node:timers/promises';
import type { KubernetesObject } from '@kubernetes/client-node';
import type { PageEvents } from '@velkor-desktop/core-api/bridge/events';
import type { ResourceChanges } from '@velkor-desktop/core-api/kubernetes-monitoring';
import type { KubernetesResourceName } from '@velkor-desktop/core-api/kubernetes-resources';
import { ClusterFailure } from '@velkor-desktop/testing/cluster/ClusterFailure';
import { TestCluster } from '@velkor-desktop/testing/cluster/TestCluster';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { listen } from '@velkor-desktop/testing/listen';
import { RecordingApiSender } from '@velkor-desktop/testing/RecordingApiSender';
import { expect, onTestFinished, test, vi } from 'vitest';
import { letTimePass } from '../../testing/letTimePass.ts';
import { ClusterClients } from '../client/ClusterClients.ts';
import { Kubeconfig } from '../kubeconfig/Kubeconfig.ts';
import { ResourcePaths } from '../resources/ResourcePaths.ts';
import { ContextsManager } from './ContextsManager.ts';
import { ContextsStateManager } from './ContextsStateManager.ts';

/**
 * The fields come last and replace whole top-level ones, so metadata given there would drop the
 * name. Without a namespace the pod is found in "default", where follow() looks unless told
 * otherwise.
 */
const pod = (name: string, fields: object = {}): KubernetesObject => ({
  apiVersion: 'v1',
  kind: 'Pod',
  metadata: { name },
  ...fields,
});

/**
 * Disposal is registered before the cluster is handed out, so a test that fails halfway leaves no
 * server running.
 */
async function startCluster(): Promise<TestCluster> {
  const cluster = await TestCluster.start();
  onTestFinished(() => cluster.dispose());
  return cluster;
}

/** Each cluster is a context of the same name; the first one is the current one. */
function kubeconfigOf(clusters: Record<string, TestCluster>, namespace?: string): Kubeconfig {
  // Object keys keep their order: { a, b } makes a the current context, { b, a } makes it b. That
  // is how tests switch contexts.
  const entries = Object.entries(clusters);
  // Address, certificate and token are read from the cluster at this moment. After a token has
  // changed, a new call is needed to get a kubeconfig with the new one.
  return new Kubeconfig({
    currentContext: entries[0]?.[0] ?? '',
    contexts: entries.map(([name]) => ({ name, cluster: name, user: name, ...(namespace && { namespace }) })),
    clusters: entries.map(([name, { url, certificate }]) => ({
      name,
      server: url,
      caData: Buffer.from(certificate).toString('base64'),
      skipTLSVerify: false,
    })),
    users: entries.map(([name, { token }]) => ({ name, token })),
  });
}

/** It takes connections also while the cluster can't be reached. */
async function openTunnel({ url }: TestCluster): Promise<string> {
  // The clusters' ports differ from run to run, so the one to forward to is taken from the
  // address.
  const port = Number(new URL(url).port);
  // What comes in goes to the cluster, and its answers go back into the same socket. When the
  // cluster can't be reached, pipeline destroys the socket, so the client sees a connection that
  // was accepted and then ended. The empty callback takes the error, which is expected here.
  const tunnel = createServer(socket => pipeline(socket, connect(port, 'localhost'), socket, () => {}));
  return `https://localhost:${await listen(tunnel)}`;
}

/**
 * Tells questions about the user's rights from other requests, whatever the API version in the
 * path.
 */
const isReview = (path: string): boolean => path.endsWith('/selfsubjectaccessreviews');

/**
 * With false the manager sends no access reviews and has to learn from refusals what the user may
 * not see.
 */
function createManager(reviewsAccess = true): ContextsManager {
  return disposeLater(new ContextsManager({ ...createOptions(), reviewsAccess }));
}

/**
 * Each call makes its own clients, so no login or connection passes from one test to another.
 * Tests that need to send requests through the same clients as the manager call this themselves
 * and keep the result.
 */
function createOptions() {
  const clients = new ClusterClients();
  onTestFinished(() => clients.dispose());
  const paths = new ResourcePaths('route.harvik.example');
  return { clients, paths, apiSender: new RecordingApiSender() };
}

/**
 * The type parameter gives callers back the type they passed in, so the methods of
 * ContextsStateManager stay visible.
 */
function disposeLater<Manager extends ContextsManager>(manager: Manager): Manager {
  onTestFinished(() => manager.dispose());
  return manager;
}

/**
 * The changed objects arrive as the JSON text of an array, "[]" when there are none.
 */
const parse = ({ changed }: ResourceChanges): KubernetesObject[] => JSON.parse(changed);

/** Keeps what the page would show, and all messages. */
function follow(manager: ContextsManager, resource: KubernetesResourceName, namespace = 'default') {
  // Keyed by uid, as a page would do it: an update replaces the object in its old place, and one
  // made anew under the same name is another entry. The names therefore come in the order in which
  // the objects were first told.
  const objects = new Map<string | undefined, KubernetesObject>();
  const messages: ResourceChanges[] = [];
  const end = new AbortController();
  onTestFinished(() => end.abort());
  // Removals are applied before changes, so an object that is in both lists of one message ends up
  // present.
  const take = async (changes: ResourceChanges): Promise<void> => {
    messages.push(changes);
    for (const uid of changes.removed) objects.delete(uid);
    for (const object of parse(changes)) objects.set(object.metadata?.uid, object);
  };
  // Not awaited, since messages arrive while the test goes on. The context is fixed, so the
  // cluster to be followed has to be called "a" in the kubeconfig.
  void manager.followResources({ contextName: 'a', namespace }, resource, take, end.signal);
  // The names are worked out anew at each call, which lets expect.poll take the function itself.
  return { messages, names: () => [...objects.values()].map(({ metadata }) => metadata?.name) };
}

// A large first list has to arrive whole, and a burst of changes has to be bundled and not sent
// one by one.
test('tells all objects, and then what changes together', async () => {
  const cluster = await startCluster();
  for (let index = 0; index < 1200; index++) cluster.put(pod(`pod-${index}`));
  const manager = createManager();
  manager.update(kubeconfigOf({ a: cluster }));
  const { messages, names } = follow(manager, 'pods');
  await expect.poll(() => names().length, { timeout: 10_000 }).toBe(1200);
  expect(messages.at(-1)?.complete).toBe(true);

  // Empties the array that follow() goes on filling; from here on the messages hold just what
  // comes after the first list.
  messages.length = 0;
  for (let index = 0; index < 50; index++) cluster.put(pod(`pod-${index}`, { status: { phase: 'Running' } }));
  // This pod is not among the 50 that change, so no object is both changed and removed: 1200 - 1
  // leaves 1199 names, and 50 changed objects are told.
  cluster.remove('pods', 'pod-60');
  await expect.poll(() => names().length).toBe(1199);
  expect(messages.flatMap(parse)).toHaveLength(50);
  // 51 changes in fewer than 4 messages: they are gathered before they are sent.
  expect(messages.length).toBeLessThan(4);
  expect(manager.getResourcesCount()).toContainEqual({ contextName: 'a', resourceName: 'pods', count: 1199 });
});

test('while the cluster is lost its objects stay, and it is found again by itself without a storm', async () => {
  const cluster = await startCluster();
  cluster.put(pod('stays'));
  cluster.put(pod('goes'));
  const manager = createManager();
  manager.update(kubeconfigOf({ a: cluster }));
  const { messages, names } = follow(manager, 'pods');
  await expect.poll(names).toEqual(['goes', 'stays']);

  // Keeps the expected errors out of the output, and records them for the check of the log below.
  const log = vi.spyOn(console, 'error').mockReturnValue();
  await cluster.disconnect();
  await expect.poll(() => manager.getContextsHealths()[0]).toMatchObject({ offline: true });
  // Health alone would not do: the list of pods has to have noticed the loss as well before the
  // cluster changes behind its back.
  await expect.poll(() => log.mock.calls.join()).toContain('resource pods on context a: Unable to');
  expect(names()).toEqual(['goes', 'stays']);
  messages.length = 0;
  // Both records are cleared before the cluster changes, so the checks at the end cover the whole
  // way back.
  cluster.requests.length = 0;
  // Removed while nobody is connected, so no event can tell of it. The manager has to find out by
  // comparing the new list with what it had.
  cluster.remove('pods', 'goes');
  cluster.objects.expire();
  await cluster.connect();
  await expect.poll(names).toEqual(['stays']);
  await expect
    .poll(() => manager.getContextsHealths()[0])
    .toEqual({ contextName: 'a', checking: false, reachable: true, offline: false });
  // The pod that stayed is not told again; the page hears of the removal alone.
  expect(messages.flatMap(parse)).toEqual([]);
  // Bounds what was asked since the loss. Without growing pauses, or with each resource trying on
  // its own account, the number would run away.
  expect(cluster.requests.length).toBeLessThan(50);
});

test('a quiet cluster stays connected, and one that answers no more does not, until it is back', async () => {
  const cluster = await startCluster();
  cluster.put(pod('web'));
  const options = createOptions();
  // After 100 ms without a word the cluster is probed, instead of the usual 30 seconds.
  const manager = disposeLater(new ContextsManager({ ...options, reviewsAccess: true, longestSilence: 100 }));
  const kubeconfig = kubeconfigOf({ a: cluster });
  manager.update(kubeconfig);
  const { names } = follow(manager, 'pods');
  await expect.poll(names).toEqual(['web']);
  const health = () => manager.getContextsHealths()[0];
  const countLooks = () => cluster.requests.filter(({ path }) => path === '/readyz').length;
  // The first look asks /readyz once, so a count above 3 shows that silence has led to further
  // probes, and the next line that they leave the cluster connected.
  await expect.poll(countLooks).toBeGreaterThan(3);
  expect(health()).toMatchObject({ reachable: true, offline: false });

  // Stands for a log that somebody reads: a stream opened through the same clients, but not by the
  // manager.
  const log = await options.clients
    .forUser(kubeconfig)
    .stream('/api/v1/namespaces', { query: { watch: true } });
  // Requests are still taken, but their answers never come. The probe gives up after its timeout
  // of 5000 ms, which is why the next poll may last 10 seconds.
  cluster.beforeAnswer = () => new Promise(() => {});
  await expect.poll(health, { timeout: 10_000 }).toMatchObject({ reachable: false, offline: true });
  // Whoever reads it would wait for ever.
  await expect.poll(() => log.destroyed).toBe(true);
  // Being offline doesn't empty the list; the page goes on showing what was known last.
  expect(names()).toEqual(['web']);
  cluster.beforeAnswer = () => {};
  await expect.poll(health, { timeout: 10_000 }).toMatchObject({ reachable: true, offline: false });
});

test('a list whose connection has died without a word goes on while the cluster stays connected', async () => {
  // The clock itself stays real; just the timers made with setTimeout wait until they are
  // advanced.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const cluster = await startCluster();
  const manager = createManager();
  manager.update(kubeconfigOf({ a: cluster }));
  const { names } = follow(manager, 'pods');
  // This cluster has no routes.
  const countFollowed = () => manager.getTroubleshootingInformation().informers.length - 1;
  const countWatched = () => cluster.requests.filter(({ query }) => query.has('watch')).length;
  // Waits until each followed resource has its watch. A list that is still to come would bring the
  // later pod over a new connection, and the dead watch would go unnoticed.
  await expect.poll(() => countWatched() === countFollowed()).toBe(true);
  cluster.put(pod('before'));
  await expect.poll(names).toEqual(['before']);
  const offline: unknown[] = [];
  // Records the health at each change, so that even a short time offline would be seen at the end.
  manager.onDidChangeStates(() => offline.push(manager.getContextsHealths()[0]?.offline));

  // The order matters: with the idle connections closed, those left to be muted are in use by the
  // watches, and later requests have to open new ones that work.
  cluster.closeIdleConnections();
  cluster.muteConnections();
  cluster.put(pod('after'));
  // Others still get answers.
  await manager.refreshContextState('a');
  // The cluster has just answered over another connection, yet the new pod is missing: its watch
  // is dead, and nothing has noticed so far.
  expect(names()).toEqual(['before']);
  // Lets the time run out that a watch may stay silent, without waiting for it.
  vi.advanceTimersByTime(90_000);
  await expect.poll(names).toEqual(['before', 'after']);
  expect(offline).not.toContain(true);
});

test('right after the computer has slept all is current, though the connections died', async () => {
  // Sleep shows as a gap between the clock and the interval timers, so just these are faked and
  // requests go on in real time.
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] });
  onTestFinished(() => {
    vi.useRealTimers();
  });
  const cluster = await startCluster();
  cluster.put(pod('before'));
  const manager = createManager();
  manager.update(kubeconfigOf({ a: cluster }));
  const { names } = follow(manager, 'pods');
  await expect.poll(names).toEqual(['before']);

  cluster.muteConnections();
  cluster.put(pod('after'));
  // The clock leaps by an hour without firing a timer, then the intervals advance by 5 seconds.
  // The next tick finds far more time gone than it should have, as after waking up.
  vi.setSystemTime(Date.now() + 3_600_000);
  vi.advanceTimersByTime(5000);
  await expect.poll(names).toEqual(['before', 'after']);
});

// With true the manager gets a kubeconfig with the new certificate and token. With false it keeps
// the old one, and has to notice by itself that another cluster answers.
test.each([true, false])(
  'a cluster made anew at the same address shows nothing of the former one; new kubeconfig: %s',
  async isToldAnew => {
    const former = await startCluster();
    former.put(pod('old'));
    const manager = createManager();
    const kubeconfig = kubeconfigOf({ a: former });
    // The new cluster has a certificate of its own, which the caData of the former one doesn't
    // cover. Without this the old kubeconfig would fail at the connection and never show whose
    // objects are listed.
    const clusters = kubeconfig.clusters.map(cluster => ({ ...cluster, skipTLSVerify: true }));
    manager.update(new Kubeconfig({ ...kubeconfig, clusters }));
    const { names } = follow(manager, 'pods');
    await expect.poll(names).toEqual(['old']);

    await former.disconnect();
    // The same port gives the same address, so the address can't tell the two apart.
    const cluster = await TestCluster.start({ port: Number(new URL(former.url).port) });
    onTestFinished(() => cluster.dispose());
    cluster.put(pod('new'));
    // The former one had come as far.
    for (let index = 0; index < 10; index++) cluster.put(pod('new', { status: { index } }));
    if (isToldAnew) manager.update(kubeconfigOf({ a: cluster }));
    else cluster.expireToken(former.token);
    await expect.poll(names).toEqual(['new']);
  },
);

test('a cluster that has moved to another address counts as connected again after it was lost', async () => {
  const [former, cluster] = [await startCluster(), await startCluster()];
  cluster.put(pod('web'));
  const manager = createManager();
  manager.update(kubeconfigOf({ a: former }));
  const health = () => manager.getContextsHealths()[0];
  // The move counts as one only when the first cluster was really connected; otherwise the manager
  // would just begin with the second.
  await expect.poll(health).toMatchObject({ reachable: true });
  manager.update(kubeconfigOf({ a: cluster }));
  await expect.poll(follow(manager, 'pods').names).toEqual(['web']);

  vi.spyOn(console, 'error').mockReturnValue();
  // The connection that is lost is the one to the new address. Its loss and its return both have
  // to reach the health of the same context.
  await cluster.disconnect();
  await expect.poll(health).toMatchObject({ reachable: false, offline: true });
  await cluster.connect();
  await expect.poll(health, { timeout: 10_000 }).toMatchObject({ reachable: true, offline: false });
});

test('what happens to nodes is told in every namespace', async () => {
  const cluster = await startCluster();
  // Kubernetes objects in general have no involvedObject, so it is spread in, which the type check
  // for unknown fields lets through.
  const putEvent = (name: string, kind: string, namespace: string) =>
    cluster.put({
      apiVersion: 'v1',
      kind: 'Event',
      metadata: { name, namespace },
      ...{ involvedObject: { kind } },
    });
  cluster.put({ apiVersion: 'v1', kind: 'Namespace', metadata: { name: 'prod' } });
  putEvent('full', 'Node', 'default');
  // The counterexample: an event about a pod in a namespace that isn't followed, which must not
  // turn up.
  putEvent('elsewhere', 'Pod', 'default');
  putEvent('here', 'Pod', 'prod');
  const manager = createManager();
  manager.update(kubeconfigOf({ a: cluster }, 'prod'));
  const { names } = follow(manager, 'events', 'prod');
  // Sorted, because events from two namespaces can arrive in either order.
  await expect.poll(() => names().sort()).toEqual(['full', 'here']);
  const counts = manager.getResourcesCount().filter(({ resourceName }) => resourceName === 'events');
  // The count covers both sources too: "full" from the default namespace and "here" from prod.
  expect(counts).toEqual([{ contextName: 'a', resourceName: 'events', count: 2 }]);
});

test('says that the token ran out, and goes on with a new one at once', async () => {
  const cluster = await startCluster();
  cluster.put(pod('web'));
  const manager = createManager();
  manager.update(kubeconfigOf({ a: cluster }));
  const { names } = follow(manager, 'pods');
  await expect.poll(names).toEqual(['web']);

  cluster.expireToken();
  // A watch that was allowed when it began would run on with the old token. Cutting it forces new
  // requests, which the cluster refuses.
  cluster.cutConnections();
  await expect
    .poll(() => manager.getContextsHealths()[0])
    .toMatchObject({ offline: true, checking: false, errorMessage: expect.stringContaining('log in') });
  cluster.put(pod('new'));
  // The new token leads to another client, so update() looks at once and doesn't wait for the next
  // planned try.
  manager.update(kubeconfigOf({ a: cluster }));
  await expect.poll(names).toEqual(['web', 'new']);
  await expect.poll(() => manager.getContextsHealths()[0]?.offline).toBe(false);
});

// The four ways in which the manager can learn of missing rights: a review that is answered, one
// that is itself refused, one whose connection breaks, and none. The outcome has to be the same.
test.each(['asked', 'asked but refused', 'asked without an answer', 'not asked'])(
  'what the user may not see is empty, and the rest is there: %s',
  async way => {
    const cluster = await startCluster();
    cluster.put(pod('web'));
    cluster.put({ apiVersion: 'v1', kind: 'Secret', metadata: { name: 'login' } });
    // A text is the reason for a refusal, undefined lets the request pass. Here pods may be read
    // and nothing else.
    cluster.refuse = ({ resource }) => (resource === 'pods' ? undefined : 'only pods');
    cluster.beforeAnswer = ({ path }) => {
      if (way === 'asked without an answer' && isReview(path)) cluster.cutConnections();
      // /readyz is refused in each of the four cases. The probe takes a 403 as a sign that the
      // cluster is there, so health must still say reachable.
      const isRefused = path === '/readyz' || (way === 'asked but refused' && isReview(path));
      if (isRefused) throw new ClusterFailure(403, 'Forbidden', 'only pods');
    };
    const manager = createManager(way !== 'not asked');
    manager.update(kubeconfigOf({ a: cluster }));
    const [pods, secrets] = [follow(manager, 'pods'), follow(manager, 'secrets')];
    await expect.poll(pods.names).toEqual(['web']);
    // One complete message without objects. Without it a page could not tell an empty list from
    // one that is still loading.
    await expect.poll(() => secrets.messages).toEqual([{ complete: true, changed: '[]', removed: [] }]);
    const access = (name: string) =>
      manager.getContextsPermissions().find(({ resourceName }) => resourceName === name);
    expect(access('pods')?.permitted).toBe(true);
    expect(access('secrets')).toMatchObject({
      permitted: false,
      reason: expect.stringContaining('only pods'),
    });
    await expect
      .poll(() => manager.getContextsHealths())
      .toMatchObject([{ reachable: true, offline: false }]);
    const follows = (name: string) =>
      manager.getTroubleshootingInformation().informers.some(({ resourceName }) => resourceName === name);
    // Polled, since a resource may be followed for a moment until its refusal comes. In the end
    // just the pods have an informer.
    await expect.poll(() => ['pods', 'secrets', 'events'].filter(follows)).toEqual(['pods']);
    // Makes sure that each case has really taken its way: reviews were sent, except where the
    // manager was told not to.
    expect(cluster.requests.some(({ path }) => isReview(path))).toBe(way !== 'not asked');

    // Nobody tells the manager of the new rights. It has to ask again by itself after a pause,
    // hence the longer timeout.
    cluster.refuse = () => undefined;
    await expect.poll(secrets.names, { timeout: 10_000 }).toEqual(['login']);
    expect(access('secrets')?.permitted).toBe(true);
  },
);

test('lists are back after a moment in which the cluster has refused everything', async () => {
  const cluster = await startCluster();
  cluster.put(pod('web'));
  const manager = createManager();
  manager.update(kubeconfigOf({ a: cluster }));
  const { names } = follow(manager, 'pods');
  await expect.poll(names).toEqual(['web']);
  cluster.refuse = () => 'not yet';
  // Watches that are already open would outlast the refusal, so they have to begin anew.
  cluster.cutConnections();
  await expect
    .poll(() => manager.getContextsPermissions().some(({ permitted }) => permitted), { timeout: 10_000 })
    .toBe(false);
  // A cluster that refuses is still there: it has lost the rights, not the connection.
  await expect.poll(() => manager.getContextsHealths()[0]?.offline).toBe(false);
  // Refused objects go from the list, unlike those of a cluster that can't be reached, which stay.
  expect(names()).toEqual([]);
  cluster.refuse = () => undefined;
  await expect.poll(names, { timeout: 10_000 }).toEqual(['web']);
});

test.each([
  ['', false],
  [' behind a tunnel on this computer', true],
])('a cluster%s is found again by itself whose login program began offline', async (_, isTunnel) => {
  const cluster = await startCluster();
  const folder = await createTemporaryFolder();
  const credentials = JSON.stringify({ status: { token: cluster.token } });
  // The first run leaves the file "begun", waits until "connected" is there, and then fails. The
  // test so decides when the login fails.
  const firstRun = 'sleep 0.5; touch begun; until [ -e connected ]; do sleep 0.1; done; exit 1';
  // Run 1 finds no "begun" and goes through the first run to exit 1. Run 2 finds it, skips that
  // part and prints the token.
  const script = `cd '${folder}'; [ -e begun ] || { ${firstRun}; }; echo '${credentials}'`;
  vi.spyOn(console, 'error').mockReturnValue();
  letTimePass(6000);
  // Away before the manager hears of it, so the login program begins while the cluster is offline.
  await cluster.disconnect();
  const manager = createManager();
  const exec = { command: 'sh', args: ['-c', script] };
  const kubeconfig = kubeconfigOf({ a: cluster });
  // Through the tunnel a connection is accepted even while the cluster is away. That the port
  // answers is therefore no proof that the login began with the cluster in reach.
  const server = isTunnel ? await openTunnel(cluster) : cluster.url;
  const clusters = kubeconfig.clusters.map(each => ({ ...each, server }));
  manager.update(new Kubeconfig({ ...kubeconfig, clusters, users: [{ name: 'a', exec }] }));
  await expect.poll(() => existsSync(join(folder, 'begun')), { timeout: 10_000 }).toBe(true);
  // The cluster is back first, and just then the program may fail. By the time its failure is
  // judged all looks well, yet it must not count as a login that the user has left unanswered,
  // after which no more tries are made.
  await cluster.connect();
  await writeFile(join(folder, 'connected'), '');
  await expect
    .poll(() => manager.getContextsHealths()[0], { timeout: 10_000 })
    .toMatchObject({ reachable: true });
});

// Each case gives how it ends, the time to let pass, whether the cluster can be reached, and how
// the login program goes on after it has counted its run.
test.each([
  ['does not', 61_000, false, 'exit 1'],
  ['cancels it', 6000, true, 'exit 1'],
  ['cancels what a program explains', 6000, false, 'echo "Open the browser" >&2; sleep 1.5; exit 1'],
  ['takes an account that the cluster refuses', 6000, true, `echo '{"status":{"token":"other"}}'`],
])('who is to log in and %s is asked again only once somebody looks there', async (_, time, isThere, end) => {
  const cluster = await startCluster();
  if (!isThere) await cluster.disconnect();
  const runs = join(await createTemporaryFolder(), 'runs');
  // Each run appends one letter, so the length of the file is the number of runs. A file that
  // isn't there yet counts as 0.
  const countRuns = async () => (await readFile(runs, 'utf-8').catch(() => '')).length;
  const exec = { command: 'sh', args: ['-c', `printf x >> '${runs}'; ${end}`] };
  letTimePass(time);
  vi.spyOn(console, 'error').mockReturnValue();
  const manager = createManager();
  manager.update(new Kubeconfig({ ...kubeconfigOf({ a: cluster }), users: [{ name: 'a', exec }] }));
  await expect.poll(() => manager.getContextsHealths()[0]?.errorMessage).toContain('asked again');
  // Long enough for a planned retry to show. That the count stays at 1 means that none was
  // planned, so no browser would open again by itself.
  await sleep(2500);
  expect(await countRuns()).toBe(1);
  // Following the pods stands for somebody who opens the page, and each time leads to one more
  // run. The number here hides the path of the same name outside the loop.
  for (const runs of [2, 3]) {
    follow(manager, 'pods');
    await expect.poll(countRuns).toBe(runs);
    // The next round has to begin after this check is over; a page opened during it would not
    // start a login of its own.
    await expect.poll(() => manager.getContextsHealths()[0]?.checking, { timeout: 10_000 }).toBe(false);
  }
  await manager.refreshContextState('a');
  // One run at the start, two for the pages and one for the refresh that the user asked for: 4.
  expect(await countRuns()).toBe(4);
});

test('a login that has failed once for a log or a forward is soon tried again, but not by a monitor that has ended', async () => {
  const cluster = await startCluster();
  const folder = await createTemporaryFolder();
  const countRuns = async () => (await readFile(join(folder, 'runs'), 'utf-8')).length;
  // The credentials have expired before they are given, so a later request runs the program again
  // and can meet a failure.
  const status = { token: cluster.token, expirationTimestamp: '2020-01-01T00:00:00Z' };
  // While "fail" is there, rm succeeds and nothing is printed, so the login fails. The file is
  // gone with that, so in the next run rm fails and the credentials are printed.
  const script = `cd '${folder}'; printf x >> runs; rm fail || echo '${JSON.stringify({ status })}'`;
  const exec = { command: 'sh', args: ['-c', script] };
  const kubeconfig = new Kubeconfig({ ...kubeconfigOf({ a: cluster }), users: [{ name: 'a', exec }] });
  const options = createOptions();
  const manager = disposeLater(new ContextsManager({ ...options, reviewsAccess: true }));
  const health = () => manager.getContextsHealths()[0];
  // Goes through the manager's clients without the manager, as a log or a forward would.
  const ask = () => options.clients.forApplication(kubeconfig).request('/api/v1/namespaces');
  const failOnce = async () => {
    await writeFile(join(folder, 'fail'), '');
    await expect(ask()).rejects.toThrow('Unable to log in');
  };
  vi.spyOn(console, 'error').mockReturnValue();
  manager.update(kubeconfig);
  // This cluster has no routes.
  const countFollowed = () => manager.getTroubleshootingInformation().informers.length - 1;
  const countWatched = () => cluster.requests.filter(({ query }) => query.has('watch')).length;
  // With the watches open, nothing else is about to log in that could use up the one failure.
  await expect.poll(() => countWatched() === countFollowed()).toBe(true);

  await failOnce();
  // Not polled: by the time the request has failed, the manager has already heard of the failed
  // login.
  expect(health()).toMatchObject({ reachable: false });
  await expect.poll(health, { timeout: 10_000 }).toMatchObject({ reachable: true });
  await ask();

  manager.dispose();
  await failOnce();
  // Counted after the failure, so that a run started by the ended manager would show as one more.
  const runs = await countRuns();
  await sleep(2500);
  expect(await countRuns()).toBe(runs);
});

test('a cluster is looked for at once after a new login, whenever the next try is planned', async () => {
  const cluster = await startCluster();
  const login = join(await createTemporaryFolder(), 'login');
  // The login program just prints a file. While that is missing, cat fails and names the path,
  // which the message below is checked for.
  const exec = { command: 'cat', args: [login] };
  const kubeconfig = new Kubeconfig({ ...kubeconfigOf({ a: cluster }), users: [{ name: 'a', exec }] });
  const options = createOptions();
  const manager = disposeLater(new ContextsManager({ ...options, reviewsAccess: true }));
  vi.spyOn(console, 'error').mockReturnValue();
  manager.update(kubeconfig);
  const health = () => manager.getContextsHealths()[0];
  await expect.poll(health).toMatchObject({ checking: false, errorMessage: expect.stringContaining(login) });
  await writeFile(login, JSON.stringify({ status: { token: cluster.token } }));
  // Another client of the same user logs in. The manager hears of the success and looks again.
  await options.clients.forUser(kubeconfig).request('/api/v1/namespaces');
  // Checked at once on purpose: with a poll, the retry that is planned anyway would make this pass
  // too.
  expect(health()?.checking || health()?.reachable).toBe(true);
});

test('a login that was renewed in a terminal is found once somebody looks there, after the cluster has refused two', async () => {
  const cluster = await startCluster();
  const folder = await createTemporaryFolder();
  const countRuns = async () => (await readFile(join(folder, 'runs'), 'utf-8').catch(() => '')).length;
  // Until then, it signs another token each time.
  const token = '$(cat login || cat runs)';
  const script = `cd '${folder}'; printf x >> runs; echo "{status: {token: ${token}}}"`;
  const exec = { command: 'sh', args: ['-c', script] };
  let now = 0;
  // Time is moved by hand, so that the 20 seconds after each run pass without waiting.
  const clock = vi.spyOn(performance, 'now').mockImplementation(() => now);
  onTestFinished(() => clock.mockRestore());
  vi.spyOn(console, 'error').mockReturnValue();
  const manager = createManager();
  manager.update(new Kubeconfig({ ...kubeconfigOf({ a: cluster }), users: [{ name: 'a', exec }] }));
  // Both refused logins have to be over, checks included, before the right token is put in place.
  for (const runs of [1, 2]) {
    await expect.poll(countRuns, { timeout: 10_000 }).toBe(runs);
    await expect.poll(() => manager.getContextsHealths()[0]?.checking).toBe(false);
    now += 20_000;
  }
  await writeFile(join(folder, 'login'), cluster.token);
  // Opening the page is what leads to the next look, so the token has to be written before.
  follow(manager, 'pods');
  await expect.poll(() => manager.getContextsHealths()[0]).toMatchObject({ reachable: true });
});

test('a login that has run out opens once, also where rights are asked for again', async () => {
  const cluster = await startCluster();
  // One resource stays refused, which keeps the manager asking for rights again beside its other
  // work.
  cluster.refuse = ({ resource }) => (resource === 'secrets' ? 'not you' : undefined);
  const folder = await createTemporaryFolder();
  const countRuns = async () => (await readFile(join(folder, 'runs'), 'utf-8').catch(() => '')).length;
  const status = { token: cluster.token, expirationTimestamp: '2020-01-01T00:00:00Z' };
  // Runs are counted just once "end" is there. Such a run then stays open for 0.3 seconds, time
  // enough for other requests to want a login as well, and fails.
  const script = `[ -e '${folder}/end' ] && { printf x >> '${folder}/runs'; sleep 0.3; exit 1; }; echo '${JSON.stringify({ status })}'`;
  const exec = { command: 'sh', args: ['-c', script] };
  vi.spyOn(console, 'warn').mockReturnValue();
  vi.spyOn(console, 'error').mockReturnValue();
  const manager = createManager();
  manager.update(new Kubeconfig({ ...kubeconfigOf({ a: cluster }), users: [{ name: 'a', exec }] }));
  const isDenied = () => manager.getContextsPermissions().some(({ permitted }) => !permitted);
  // The refusal has to be known before the login runs out; otherwise no rights would be asked for
  // again.
  await expect.poll(isDenied).toBe(true);
  letTimePass(61_000);
  await writeFile(join(folder, 'end'), '');
  await expect
    .poll(() => manager.getContextsHealths()[0]?.errorMessage, { timeout: 10_000 })
    .toContain('asked again');
  await sleep(1500);
  // The watches, the probe and the question for rights may all have needed a login, but the user
  // saw one.
  expect(await countRuns()).toBe(1);
});

test('names what the cluster fails to tell, and follows the rest', async () => {
  const cluster = await startCluster();
  cluster.put(pod('web'));
  cluster.beforeAnswer = ({ path }) => {
    // One resource fails while the cluster is otherwise well, so the error must neither take it
    // offline nor stop the pods.
    if (path.endsWith('/cronjobs')) throw new ClusterFailure(503, 'ServiceUnavailable', 'try later');
  };
  const manager = createManager();
  manager.update(kubeconfigOf({ a: cluster }));
  const { names } = follow(manager, 'pods');
  await expect.poll(names).toEqual(['web']);
  await expect
    .poll(() => manager.getContextsHealths()[0]?.errorMessage)
    .toBe('Unable to follow the cronjobs: try later');
});

test('what is too large is asked for again only once somebody looks at it', async () => {
  const cluster = await startCluster();
  cluster.put(pod('web'));
  vi.spyOn(console, 'error').mockReturnValue();
  const manager = createManager();
  manager.update(kubeconfigOf({ a: cluster }));
  const { names } = follow(manager, 'pods');
  await expect.poll(names).toEqual(['web']);
  // 17 million characters in one object are more than the client accepts in an answer.
  cluster.put(pod('large', { spec: 'x'.repeat(17_000_000) }));
  await expect
    .poll(() => manager.getContextsHealths()[0]?.errorMessage, { timeout: 10_000 })
    .toBe('Unable to follow the pods: The answer is too large');
  // Counts lists and watches alike, since both ask at the same path.
  const countQuestions = () => cluster.requests.filter(({ path }) => path.endsWith('/pods')).length;
  const questions = countQuestions();
  await sleep(2500);
  // The same answer would be too large again, so nothing is retried until a page asks for the
  // pods.
  expect(countQuestions()).toBe(questions);
  follow(manager, 'pods');
  await expect.poll(countQuestions).toBe(questions + 1);
});

test('watches the current context in its namespace, and another one only once it is asked for', async () => {
  const [a, b] = [await startCluster(), await startCluster()];
  a.put(pod('here'));
  a.put({ apiVersion: 'v1', kind: 'Namespace', metadata: { name: 'prod' } });
  a.put({ ...pod('there'), metadata: { name: 'there', namespace: 'prod' } });
  const manager = createManager();
  manager.update(kubeconfigOf({ a, b }));
  await expect.poll(follow(manager, 'pods').names).toEqual(['here']);
  // The clusters are the same and just the namespace differs; the lists still have to start anew
  // for it.
  manager.update(kubeconfigOf({ a, b }, 'prod'));
  await expect.poll(follow(manager, 'pods', 'prod').names).toEqual(['there']);
  // The other context was in the kubeconfig all along, but its cluster has not had a single
  // request.
  expect(b.requests).toEqual([]);

  await manager.refreshContextState('b');
  expect(manager.getContextsHealths().map(({ contextName }) => contextName)).toEqual(['a', 'b']);
  // Now b is the current context. The former one is let go, though b had been asked for by hand
  // and a had not.
  manager.update(kubeconfigOf({ b, a }, 'prod'));
  expect(manager.getContextsHealths().map(({ contextName }) => contextName)).toEqual(['b']);
});

test('says which login program, file or certificate is wrong', async () => {
  const cluster = await startCluster();
  const kubeconfig = kubeconfigOf({ a: cluster });
  const exec = {
    apiVersion: 'client.authentication.k8s.io/v1',
    command: 'no-such-login',
    installHint: 'Get it from the shop.',
  };
  // The three faults are given to one manager in turn, so each message also has to replace the one
  // before.
  vi.spyOn(console, 'error').mockReturnValue();
  const manager = createManager();
  manager.update(new Kubeconfig({ ...kubeconfig, users: [{ name: 'a', exec }] }));
  await expect
    .poll(() => manager.getContextsHealths()[0]?.errorMessage)
    .toMatch(/^Command not found: no-such-login\.\n.*\nGet it from the shop\.$/);

  // No login program here: the certificate itself names a file that doesn't exist, and the path
  // has to be in the message.
  manager.update(new Kubeconfig({ ...kubeconfig, users: [{ name: 'a', certFile: '/no/such.crt' }] }));
  await expect
    .poll(() => manager.getContextsHealths()[0]?.errorMessage)
    .toMatch(/^Unable to log in to the cluster at .*: ENOENT: .* '\/no\/such\.crt'$/);

  // Without its authority the cluster's certificate is just a self-signed one that nothing vouches
  // for.
  const clusters = kubeconfig.clusters.map(each => ({ ...each, caData: undefined }));
  manager.update(new Kubeconfig({ ...kubeconfig, clusters }));
  await expect
    .poll(() => manager.getContextsHealths()[0]?.errorMessage)
    .toMatch(/: self-signed certificate\. Your kubeconfig does not trust it\./);
});

test('the first generation tells whole states and lists, also after the context has gone and come back', async () => {
  const [a, b] = [await startCluster(), await startCluster()];
  a.put(pod('web'));
  b.put(pod('other'));
  const options = createOptions();
  const manager = disposeLater(new ContextsStateManager(options));
  // The messages to the page are recorded; the last one of a name is what a page would show, as
  // each holds the whole list or state.
  const lastOf = (name: keyof PageEvents) => options.apiSender.dataOf(name).at(-1);
  const names = () => {
    const objects = lastOf('kubernetes-current-context-pods-update');
    // Gives false while nothing was sent, which the polls take as not there yet.
    return Array.isArray(objects) && objects.map(({ metadata }) => metadata.name);
  };
  // Before a kubeconfig is there, both questions have to get an answer and not fail.
  expect(manager.getCurrentContextGeneralState()).toMatchObject({ error: 'no current context' });
  expect(manager.registerGetCurrentContextResources('pods')).toEqual([]);
  manager.update(kubeconfigOf({ a, b }));
  await expect.poll(names).toEqual(['web']);
  a.put(pod('second'));
  await expect.poll(names).toEqual(['web', 'second']);
  const state = { checking: { state: 'waiting' }, reachable: true, resources: { pods: 2, deployments: 0 } };
  // The map is compared as a whole, so it also shows that context b isn't watched.
  await expect
    .poll(() => lastOf('kubernetes-contexts-general-state-update'))
    .toEqual(new Map([['a', state]]));

  await a.disconnect();
  // Unlike with ContextsManager, a lost cluster empties the list here, and its counts fall to 0.
  await expect.poll(names).toEqual([]);
  expect(lastOf('kubernetes-current-context-general-state-update')).toMatchObject({
    reachable: false,
    error: expect.stringContaining('Unable to reach'),
    resources: { pods: 0 },
  });
  await a.connect();
  await expect.poll(names, { timeout: 5000 }).toHaveLength(2);
  manager.update(kubeconfigOf({ b, a }));
  // The subscription isn't bound to a context: after the switch it tells the pods of the new
  // current one.
  await expect.poll(names).toEqual(['other']);

  manager.unregisterGetCurrentContextResources('pods');
  // There was one registration, and it has just been taken back, so a second removal is an error
  // of the caller.
  expect(() => manager.unregisterGetCurrentContextResources('pods')).toThrow(
    'unsubscribe before subscribe on resource pods',
  );
  await expect(manager.refreshContextState('gone')).rejects.toThrow('context gone not found');
});
