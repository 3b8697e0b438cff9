/*
 * Runs PodRestarts against a test cluster and checks that what a restart takes away comes back, or
 * that nothing is taken away where it could not come back. The function start builds the client,
 * the clusters, a task manager and a temporary folder in which RemovedObjects keeps its records.
 * Tests step in through the hooks beforeAnswer and refuse, which fail, delay or observe chosen
 * requests, and then compare uids: the same name with another uid means a pod that was created
 * anew. A further PodRestarts on the same folder, or on a copy of it, plays the next start of the
 * application.
 */
import { cp, readdir, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { RecordingShell } from '@velkor-desktop/shell/testing/RecordingShell';
import { ClusterControllers } from '@velkor-desktop/testing/cluster/ClusterControllers';
import { ClusterFailure } from '@velkor-desktop/testing/cluster/ClusterFailure';
import type { ClusterRequest } from '@velkor-desktop/testing/cluster/ClusterRequest';
import type { TestCluster } from '@velkor-desktop/testing/cluster/TestCluster';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { eventually } from '@velkor-desktop/testing/eventually';
import { expect, onTestFinished, test, vi } from 'vitest';
import { CancellationTokenRegistry } from '../../tasks/CancellationTokenRegistry.ts';
import { ProgressService } from '../../tasks/ProgressService.ts';
import { createTestKubernetesClient } from '../../testing/cluster/createTestKubernetesClient.ts';
import { createTestTaskManager } from '../../testing/createTestTaskManager.ts';
import { ResourcePaths } from '../resources/ResourcePaths.ts';
import { PodRestarts } from './PodRestarts.ts';
import { RemovedObjects } from './RemovedObjects.ts';

const scope = { contextName: 'a', namespace: 'default' };

/** The application also asks with a POST what the user may do. */
const isCreation = ({ method, path, query }: ClusterRequest): boolean =>
  method === 'POST' && path.endsWith('/pods') && !query.has('dryRun');

async function start() {
  const { client, clusters } = await createTestKubernetesClient({ a: {}, b: {} });
  const telemetry = { track: vi.fn() };
  const folder = await createTemporaryFolder();
  const { taskManager } = await createTestTaskManager();
  const tokens = new CancellationTokenRegistry();
  const navigation = { hasRoute: () => false, navigateToRoute: async () => {} };
  // With the pauses 100, 100 and 300, #bringBack tries twice, 100 ms apart, and rejects after
  // another 100 ms; from then on a task tries again after pauses of 300 ms. An undefined
  // deletionTimeout lets the constructor's default of 60 s apply.
  const createRestarts = (removed: string, deletionTimeout?: number) =>
    new PodRestarts(
      client.current,
      () => client.current.forUser().client,
      new ResourcePaths('route.harvik.example'),
      telemetry,
      new RemovedObjects(removed),
      new ProgressService(taskManager, navigation, tokens, new RecordingShell()),
      100,
      deletionTimeout,
      [100, 100, 300],
    );
  const restarts = createRestarts(folder);
  const cluster = clusters.a;
  // The uid is read at the moment of the call, so that restart and count get past the comparison
  // in #read, which refuses a pod of the same name with another uid.
  const shown = (name: string) => [name, scope, cluster.get('pods', name).metadata.uid] as const;
  const restart = (name: string) => restarts.restartPod(...shown(name));
  const count = (name: string) => restarts.countRestartedPods(...shown(name));
  // Without an owner, the pod takes the path of those created by hand. With one, controller: true
  // is what findController looks for, and the owner's own fields come last so that they can
  // replace the apiVersion. The grace period of 0 leaves the deletion timeout alone to decide when
  // a restart counts as late.
  const putPod = (name: string, owner?: { kind: string; name: string; apiVersion?: string }) =>
    cluster.put({
      apiVersion: 'v1',
      kind: 'Pod',
      metadata: {
        name,
        labels: { app: 'web' },
        ...(owner && {
          ownerReferences: [{ apiVersion: 'apps/v1', uid: `${owner.kind}-1`, controller: true, ...owner }],
        }),
      },
      spec: { terminationGracePeriodSeconds: 0, containers: [{ name: 'main', image: 'one' }] },
    });
  return {
    client,
    cluster,
    other: clusters.b,
    taskManager,
    tokens,
    folder,
    restart,
    count,
    restarts,
    createRestarts,
    telemetry,
    putPod,
  };
}

test('two pods of one set, restarted together, are replaced with all others, and it keeps its size', async () => {
  const { cluster, putPod, restart, count } = await start();
  const controllers = new ClusterControllers(cluster);
  onTestFinished(() => controllers.dispose());
  const template = { spec: { containers: [{ name: 'main', image: 'one' }] } };
  cluster.put({
    apiVersion: 'apps/v1',
    kind: 'StatefulSet',
    metadata: { name: 'db' },
    spec: { replicas: 3, template },
  });
  const uids = () => cluster.list('pods').map(({ metadata }) => metadata.uid);
  await eventually(() => expect(uids()).toHaveLength(3));
  const former = uids();
  putPod('db-9');
  const { ownerReferences } = cluster.get('pods', 'db-0').metadata;
  const going = { name: 'db-8', ownerReferences, deletionTimestamp: new Date().toISOString() };
  // It has run: the first status of a new pod would end one that is going.
  cluster.put({ apiVersion: 'v1', kind: 'Pod', metadata: going, status: { startTime: new Date() } });
  // db-8 has the same owner but is going already, and db-9 has no owner, so three of the five pods
  // count.
  expect(await count('db-0')).toBe(3);
  // A pod that is going takes others with it only if a job owns it; here the owner is a
  // StatefulSet.
  expect(await count('db-8')).toBe(1);
  cluster.remove('pods', 'db-8');
  expect(await count('db-9')).toBe(1);
  cluster.remove('pods', 'db-9');
  await Promise.all(['db-0', 'db-1'].map(name => restart(name)));
  await eventually(() => {
    expect(uids()).toHaveLength(3);
    expect(uids().filter(uid => former.includes(uid))).toEqual([]);
  });
  // Both calls have the same key in #once, made of address, namespace, kind and the name of the
  // set. The second joins the first, so three pods mean three deletions, and no new pod is deleted
  // by a second round.
  expect(cluster.requests.filter(({ method }) => method === 'DELETE')).toHaveLength(3);
  expect(cluster.requests.filter(({ method }) => method === 'PATCH')).toEqual([]);
});

test('a pod that was taken away when the application was killed is back after the next start', async () => {
  const { client, cluster, other, folder, createRestarts, putPod, restart } = await start();
  putPod('solo');
  const killed = await createTemporaryFolder();
  // The hook copies the folder while the cluster holds back its answer. At the dry run there is no
  // record yet, since #recreate adds it afterwards. At the real creation the copy gets the record
  // of a pod that is already deleted, which is just what a killed process leaves behind.
  cluster.beforeAnswer = async ({ method, path }) => {
    if (method === 'POST' && path.endsWith('/pods')) await cp(folder, killed, { recursive: true });
  };
  await restart('solo');
  expect(await readdir(folder)).toEqual([]);
  // The successor has to go as well. Otherwise #create would find a pod with another uid, take it
  // as brought back and drop the record without creating anything.
  cluster.remove('pods', 'solo');

  const log = vi.spyOn(console, 'error').mockReturnValue();
  // The client finder in start ignores the name of the context, so the record of a now meets the
  // address of b. #create compares the two before it sends a request, and the record stays for the
  // next attempt.
  await client.setContext('b');
  await createRestarts(killed).resume();
  await eventually(() => expect(log.mock.calls.join()).toContain('The context leads to'));
  expect(other.list('pods')).toEqual([]);
  await client.setContext('a');
  await createRestarts(killed).resume();
  await eventually(async () => expect(await readdir(killed)).toEqual([]));
  expect(cluster.get('pods', 'solo').metadata.labels).toEqual({ app: 'web' });
});

test('what a cluster calls the uid of a pod leads to no other file', async () => {
  const folder = await createTemporaryFolder();
  const settings = join(folder, 'settings.json');
  await writeFile(settings, 'mine');
  const removed = new RemovedObjects(join(folder, 'restarts'));
  const pod = { ...scope, server: 'https://evil', resource: 'pods', name: 'web' } as const;
  // From the folder restarts, a path made of this uid as it stands and the ending .json would be
  // that of settings.json beside it. Adding and deleting must both leave that file alone.
  const object = { ...pod, uid: '../settings', successor: {} };
  await removed.add(object);
  expect(await removed.list()).toEqual([object]);
  await removed.delete(object);
  expect(await removed.list()).toEqual([]);
  expect(await readFile(settings, 'utf-8')).toBe('mine');
});

test('a pod of its own is created again as it was, although it was debugged and the cluster fails at first', async () => {
  const { cluster, putPod, restart } = await start();
  const former = putPod('solo');
  // Kubernetes takes no new pod that already has ephemeral containers, so the successor can't be a
  // plain copy of the spec.
  const ephemeralContainers = [{ name: 'debugger', image: 'two' }];
  cluster.put({ ...former, spec: { ...former.spec, ephemeralContainers } });
  let refusals = 1;
  // The dry run uses up no refusal, as isCreation leaves it out. The first real creation loses its
  // connection, and the second attempt of #bringBack gets through, so the restart succeeds without
  // a task.
  cluster.beforeAnswer = request => {
    if (isCreation(request) && refusals-- > 0) cluster.cutConnections();
  };
  await restart('solo');
  const pod = cluster.get('pods', 'solo');
  expect(pod.metadata.uid).not.toBe(former.metadata.uid);
  expect(pod).toMatchObject({
    metadata: { labels: { app: 'web' } },
    spec: { containers: [{ name: 'main', image: 'one' }] },
  });
});

test.each([
  [
    'when a part of the cluster that has a say refuses it',
    400,
    'BadRequest',
    'admission webhook "x" denied',
    true,
  ],
  ['when that part is down', 500, 'InternalError', 'failed calling webhook "x"', true],
  ['unless it can’t be asked beforehand', 400, 'BadRequest', 'webhook "x" does not support dry run', false],
])('a pod of its own stays %s', async (_, code, reason, message, stays) => {
  const { cluster, restart, putPod } = await start();
  const { uid } = putPod('solo').metadata;
  // checkCreation sends its trial before the record is written and the pod deleted, so an error
  // there leaves the pod with its uid. Only the text "does not support dry run" is passed over,
  // and the restart then goes on to the real creation.
  cluster.beforeAnswer = ({ query }) => {
    if (query.has('dryRun')) throw new ClusterFailure(code, reason, message);
  };
  const restarting = restart('solo');
  if (stays) await expect(restarting).rejects.toThrow(message);
  else await restarting;
  expect(cluster.get('pods', 'solo').metadata.uid === uid).toBe(stays);
});

const forbidden = new ClusterFailure(403, 'Forbidden', 'not by you');

test.each<[string, string, (cluster: TestCluster) => void]>([
  ['the cluster is away', 'Unable to reach', cluster => cluster.cutConnections()],
  [
    'the user may not do it',
    'not by you',
    () => {
      throw forbidden;
    },
  ],
])('what was taken away comes back however long %s', async (_, reason, fail) => {
  const { cluster, folder, restart, putPod, taskManager } = await start();
  putPod('solo');
  // Requests fail from the moment the pod is gone until it is back. The trial and the deletion
  // still pass, while both quick attempts fail, so the restart rejects and #insist goes on in a
  // task.
  cluster.beforeAnswer = () => {
    if (!cluster.list('pods').length) fail(cluster);
  };
  await expect(restart('solo')).rejects.toThrow('as soon as the cluster takes it');
  const [task] = taskManager.listTasks();
  expect(task).toMatchObject({ name: expect.stringContaining(reason), status: 'in-progress' });
  cluster.beforeAnswer = () => {};
  await eventually(() => expect(cluster.get('pods', 'solo').metadata.labels).toEqual({ app: 'web' }));
  await eventually(() => expect(taskManager.listTasks()).toMatchObject([{ status: 'success' }]));
  // This needs no waiting: #create deletes the record before the task can end with success.
  expect(await readdir(folder)).toEqual([]);
});

test('a pod is back also when its deletion was still on its way after the answer was lost', async () => {
  const { cluster, restart, putPod } = await start();
  const { uid } = putPod('solo').metadata;
  // The client sees a lost connection at once, while the deletion is carried out 50 ms later.
  // #recreate therefore waits 100 ms before it looks. Without that pause, #create would find the
  // former pod still untouched, drop the record and answer false, and the pod would then vanish
  // for good.
  cluster.beforeAnswer = async ({ method }) => {
    if (method !== 'DELETE') return;
    cluster.cutConnections();
    await sleep(50);
  };
  await restart('solo');
  expect(cluster.get('pods', 'solo').metadata.uid).not.toBe(uid);
});

test('who cancels the task doesn’t get the pod back, and who quits gets it with the next start', async () => {
  const { cluster, folder, restarts, createRestarts, restart, putPod, taskManager, tokens } = await start();
  cluster.beforeAnswer = request => {
    if (isCreation(request)) throw forbidden;
  };
  for (const name of ['given-up', 'kept']) {
    putPod(name);
    await expect(restart(name)).rejects.toThrow('not by you');
  }
  // Cancelling ends the loop in #insist and, as the token tells that the user wanted it, deletes
  // the record too.
  tokens.cancel(taskManager.getTask('task-1').cancellationTokenSourceId ?? 0);
  await eventually(async () => expect(await readdir(folder)).toHaveLength(1));
  // This aborts the second task through #end, but its token isn't cancelled, so the record of
  // "kept" stays in the folder.
  await restarts.asyncDispose();
  // A creation that was under way still arrives.
  await eventually(() => expect(taskManager.getTask('task-2').status).not.toBe('in-progress'));
  cluster.beforeAnswer = () => {};
  // Longer than the pause of 300 ms, so that a loop still running would have created its pod by
  // now.
  await sleep(500);
  expect(cluster.list('pods')).toEqual([]);
  await createRestarts(folder).resume();
  await eventually(() => expect(cluster.list('pods')).toMatchObject([{ metadata: { name: 'kept' } }]));
  expect(taskManager.getTask('task-1').status).toBe('canceled');
});

test('nothing is brought back into a namespace that is gone', async () => {
  const { cluster, folder, restart, putPod } = await start();
  putPod('solo');
  // The creation then fails because its namespace isn't found. #create takes that as the end of
  // the matter and deletes the record, as trying again would lead nowhere.
  cluster.beforeAnswer = request => {
    if (isCreation(request)) cluster.remove('namespaces', 'default');
  };
  await restart('solo');
  expect(await readdir(folder)).toEqual([]);
});

test('a pod that takes too long to go is created again whenever it is gone', async () => {
  const { cluster, folder, createRestarts, putPod } = await start();
  const restarts = createRestarts(folder, 300);
  const former = putPod('solo');
  // The finalizer holds the pod back after its deletion: it gets a deletionTimestamp but stays.
  // #create looks again at intervals of 100 ms, and after 0 + 300 ms the restart is reported as
  // late.
  const { uid } = cluster.put({ ...former, metadata: { ...former.metadata, finalizers: ['x/y'] } }).metadata;
  await expect(restarts.restartPod('solo', scope, uid)).rejects.toThrow('It is created again as soon as');
  // This doesn't wait for the restart, which is in #late by now. The loop in #create got no signal
  // from #bringBack, so it goes on and creates the pod once the finalizer is gone.
  await restarts.asyncDispose();
  const going = cluster.get('pods', 'solo');
  cluster.put({ ...going, metadata: { ...going.metadata, finalizers: [] } });
  await eventually(() => expect(cluster.get('pods', 'solo').metadata.uid).not.toBe(uid));
});

test.each([
  ['the node that somebody chose', { 'f:nodeName': {} }, 'node-1'],
  ['any node that works', {}, undefined],
])('a pod of its own runs again on %s', async (_, spec, nodeName) => {
  const { cluster, restart, putPod } = await start();
  const former = putPod('solo');
  // Both pods run on node-1. What differs is whether f:nodeName is among the fields that kubectl
  // has set: if so, the new pod asks for node-1 again, otherwise it names no node and can be
  // scheduled anew.
  const managedFields = [{ manager: 'kubectl', fieldsV1: { 'f:spec': { 'f:containers': {}, ...spec } } }];
  const metadata = { ...former.metadata, managedFields };
  cluster.put({ ...former, metadata, spec: { ...former.spec, nodeName: 'node-1' } });
  await restart('solo');
  expect(cluster.get('pods', 'solo').spec?.nodeName).toBe(nodeName);
});

test('another pod that has taken the name of the one that was shown is left alone', async () => {
  const { client, cluster, restarts, putPod } = await start();
  putPod('solo');
  // The uid differs from that of the pod, so counting, restarting and deleting must each fail
  // before anything is deleted.
  const shown = ['solo', scope, 'of another cluster'] as const;
  await expect(restarts.countRestartedPods(...shown)).rejects.toThrow('has its name now');
  await expect(restarts.restartPod(...shown)).rejects.toThrow('has its name now');
  await expect(client.resources.delete('pods', ...shown)).rejects.toThrow('has its name now');
  expect(cluster.get('pods', 'solo').metadata.deletionTimestamp).toBeUndefined();
});

test.each([
  ['stays when the user may not create it again', 'no rights', true],
  ['is restarted although the quota has no room for two and counts late', 'exceeded quota: pods', false],
])('a pod of its own %s', async (_, reason, stays) => {
  const { cluster, putPod, restart } = await start();
  const { uid } = putPod('solo').metadata;
  let lateRefusals = 1;
  // While the pod exists, the left side is true and lateRefusals stays at 1. A quota error in the
  // dry run is passed over, the first creation after the deletion uses up the one late refusal,
  // and the second succeeds. Missing rights already end the restart at the dry run.
  cluster.refuse = ({ verb }) =>
    verb === 'create' && (cluster.list('pods').length || lateRefusals-- > 0) ? reason : undefined;
  const restarting = restart('solo');
  if (stays) await expect(restarting).rejects.toThrow(reason);
  else await restarting;
  expect(cluster.get('pods', 'solo').metadata.uid === uid).toBe(stays);
});

test.each([false, true])('a job runs again, with pods of its own choice: %s', async manualSelector => {
  const { cluster, putPod, restart } = await start();
  const labels = { 'controller-uid': 'old', 'job-name': 'load', app: 'load' };
  const template = { metadata: { labels }, spec: { containers: [{ name: 'main', image: 'one' }] } };
  cluster.put({
    apiVersion: 'batch/v1',
    kind: 'Job',
    metadata: { name: 'load', labels },
    spec: { manualSelector, selector: { matchLabels: { app: 'load' } }, template },
    status: { succeeded: 1 },
  });
  putPod('load-x', { kind: 'Job', name: 'load', apiVersion: 'batch/v1' });
  // A former job of this name has left it.
  cluster.put({ ...putPod('load-0'), metadata: { name: 'load-0', labels: { 'job-name': 'load' } } });
  // load-0 matches the label job-name=load but has no owner, so #hasPods passes it over. If the
  // label alone counted, the new job would wait for a pod that nobody removes.
  await restart('load-x');
  const { spec, status } = cluster.get('jobs', 'load');
  expect(status?.succeeded).toBeUndefined();
  // A selector of the user's own goes over to the new job together with all labels. Otherwise the
  // selector and the labels controller-uid and job-name are left out, because Kubernetes sets them
  // for a new job itself.
  expect(spec?.selector).toEqual(manualSelector ? { matchLabels: { app: 'load' } } : undefined);
  expect(spec?.template).toMatchObject({ metadata: { labels: manualSelector ? labels : { app: 'load' } } });
});

test('says that the pods of other controllers can’t be restarted, and tells telemetry no names', async () => {
  const { cluster, restarts, telemetry, putPod, restart } = await start();
  putPod('agent-x', { kind: 'DaemonSet', name: 'agent' });
  await expect(restart('agent-x')).rejects.toThrow(
    'unable to restart controlled pod: "agent-x" belongs to a DaemonSet',
  );
  // The request in #read fails with 404 before the empty uid is compared. The caller gets the name
  // in the message, telemetry just the code and the reason.
  await expect(restarts.restartPod('secret', scope, '')).rejects.toThrow('pods "secret" not found');
  expect(telemetry.track).toHaveBeenLastCalledWith('kubernetesRestartPod', { error: '404 NotFound' });
  expect(cluster.list('pods')).toHaveLength(1);
});
