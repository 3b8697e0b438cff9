import { cp, readdir, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { ClusterControllers } from '@velkor-desktop/testing/cluster/ClusterControllers';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { eventually } from '@velkor-desktop/testing/eventually';
import { expect, onTestFinished, test, vi } from 'vitest';
import { createTestKubernetesClient } from '../../testing/cluster/createTestKubernetesClient.ts';
import { ResourcePaths } from '../resources/ResourcePaths.ts';
import { PodRestarts } from './PodRestarts.ts';
import { RemovedObjects } from './RemovedObjects.ts';

const scope = { contextName: 'a', namespace: 'default' };

async function start() {
  const { client, clusters } = await createTestKubernetesClient({ a: {}, b: {} });
  const telemetry = { track: vi.fn() };
  const folder = await createTemporaryFolder();
  const createRestarts = (removed: string) =>
    new PodRestarts(
      client.current,
      new ResourcePaths('route.harvik.example'),
      telemetry,
      new RemovedObjects(removed),
      20,
    );
  const restarts = createRestarts(folder);
  const cluster = clusters.a;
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
  return { client, cluster, other: clusters.b, folder, restarts, createRestarts, telemetry, putPod };
}

test('two pods of one set, restarted together, are replaced with all others, and it keeps its size', async () => {
  const { cluster, restarts, putPod } = await start();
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
  expect(await restarts.countRestartedPods('db-0', scope)).toBe(3);
  expect(await restarts.countRestartedPods('db-8', scope)).toBe(1);
  cluster.remove('pods', 'db-8');
  expect(await restarts.countRestartedPods('db-9', scope)).toBe(1);
  cluster.remove('pods', 'db-9');
  await Promise.all(['db-0', 'db-1'].map(name => restarts.restartPod(name, scope)));
  await eventually(() => {
    expect(uids()).toHaveLength(3);
    expect(uids().filter(uid => former.includes(uid))).toEqual([]);
  });
  expect(cluster.requests.filter(({ method }) => method === 'DELETE')).toHaveLength(3);
  expect(cluster.requests.filter(({ method }) => method === 'PATCH')).toEqual([]);
});

test('a pod that was taken away when the application was killed is back after the next start', async () => {
  const { client, cluster, other, folder, restarts, createRestarts, putPod } = await start();
  putPod('solo');
  const killed = await createTemporaryFolder();
  cluster.beforeAnswer = async ({ method, path }) => {
    if (method === 'POST' && path.endsWith('/pods')) await cp(folder, killed, { recursive: true });
  };
  await restarts.restartPod('solo', scope);
  expect(await readdir(folder)).toEqual([]);
  cluster.remove('pods', 'solo');

  const findClient = () => client.current.get().client;
  const log = vi.spyOn(console, 'error').mockReturnValue();
  await client.setContext('b');
  await createRestarts(killed).resume(findClient);
  await eventually(() => expect(log.mock.calls.join()).toContain('The context leads to'));
  expect(other.list('pods')).toEqual([]);
  await client.setContext('a');
  await createRestarts(killed).resume(findClient);
  await eventually(async () => expect(await readdir(killed)).toEqual([]));
  expect(cluster.get('pods', 'solo').metadata.labels).toEqual({ app: 'web' });
});

test('what a cluster calls the uid of a pod leads to no other file', async () => {
  const folder = await createTemporaryFolder();
  const settings = join(folder, 'settings.json');
  await writeFile(settings, 'mine');
  const removed = new RemovedObjects(join(folder, 'restarts'));
  const pod = { ...scope, server: 'https://evil', resource: 'pods', name: 'web', gracePeriod: 0 } as const;
  const object = { ...pod, uid: '../settings', successor: {} };
  await removed.add(object);
  expect(await removed.list()).toEqual([object]);
  await removed.delete(object);
  expect(await removed.list()).toEqual([]);
  expect(await readFile(settings, 'utf-8')).toBe('mine');
});

test('a pod of its own is created again as it was, although it was debugged and the cluster fails at first', async () => {
  const { cluster, restarts, putPod } = await start();
  const former = putPod('solo');
  const ephemeralContainers = [{ name: 'debugger', image: 'two' }];
  cluster.put({ ...former, spec: { ...former.spec, ephemeralContainers } });
  let refusals = 1;
  cluster.beforeAnswer = ({ method, path, query }) => {
    const isCreation = method === 'POST' && path.endsWith('/pods') && !query.has('dryRun');
    if (isCreation && refusals-- > 0) cluster.cutConnections();
  };
  await restarts.restartPod('solo', scope);
  const pod = cluster.get('pods', 'solo');
  expect(pod.metadata.uid).not.toBe(former.metadata.uid);
  expect(pod).toMatchObject({
    metadata: { labels: { app: 'web' } },
    spec: { containers: [{ name: 'main', image: 'one' }] },
  });
});

test.each([
  ['stays when the user may not create it again', 'no rights', true],
  ['is restarted although the quota has no room for two', 'exceeded quota: pods', false],
])('a pod of its own %s', async (_, reason, stays) => {
  const { cluster, restarts, putPod } = await start();
  const { uid } = putPod('solo').metadata;
  cluster.refuse = ({ verb }) => (verb === 'create' && cluster.list('pods').length ? reason : undefined);
  const restart = restarts.restartPod('solo', scope);
  if (stays) await expect(restart).rejects.toThrow(reason);
  else await restart;
  expect(cluster.get('pods', 'solo').metadata.uid === uid).toBe(stays);
});

test.each([false, true])('a job runs again, with pods of its own choice: %s', async manualSelector => {
  const { cluster, restarts, putPod } = await start();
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
  await restarts.restartPod('load-x', scope);
  const { spec, status } = cluster.get('jobs', 'load');
  expect(status?.succeeded).toBeUndefined();
  expect(spec?.selector).toEqual(manualSelector ? { matchLabels: { app: 'load' } } : undefined);
  expect(spec?.template).toMatchObject({ metadata: { labels: manualSelector ? labels : { app: 'load' } } });
});

test('says that the pods of other controllers can’t be restarted, and tells telemetry no names', async () => {
  const { cluster, restarts, telemetry, putPod } = await start();
  putPod('agent-x', { kind: 'DaemonSet', name: 'agent' });
  await expect(restarts.restartPod('agent-x', scope)).rejects.toThrow(
    'unable to restart controlled pod: "agent-x" belongs to a DaemonSet',
  );
  await expect(restarts.restartPod('secret', scope)).rejects.toThrow('pods "secret" not found');
  expect(telemetry.track).toHaveBeenLastCalledWith('kubernetesRestartPod', { error: '404 NotFound' });
  expect(cluster.list('pods')).toHaveLength(1);
});
