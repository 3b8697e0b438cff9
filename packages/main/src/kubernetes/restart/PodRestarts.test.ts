import { expect, test, vi } from 'vitest';
import { createTestKubernetesClient } from '../../testing/cluster/createTestKubernetesClient.ts';
import { eventually } from '../../testing/eventually.ts';
import { ResourcePaths } from '../resources/ResourcePaths.ts';
import { PodRestarts } from './PodRestarts.ts';

const scope = { contextName: 'a', namespace: 'default' };

async function start({ pause = 200 } = {}) {
  const { client, clusters } = await createTestKubernetesClient({ a: {} });
  const telemetry = { track: vi.fn() };
  const restarts = new PodRestarts(client.current, new ResourcePaths('route.harvik.example'), telemetry, {
    scale: pause,
    deletionInterval: 20,
  });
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
  const putStatefulSet = () =>
    cluster.put({
      apiVersion: 'apps/v1',
      kind: 'StatefulSet',
      metadata: { name: 'db' },
      spec: { replicas: 3 },
    });
  /** The counts that the set was given, in order. */
  const scales = () =>
    cluster.requests
      .filter(({ method, path }) => method === 'PATCH' && path.endsWith('/statefulsets/db/scale'))
      .map(({ body }) => JSON.stringify(body));
  return { client, cluster, restarts, telemetry, putPod, putStatefulSet, scales };
}

const DOWN_AND_UP = ['{"spec":{"replicas":0}}', '{"spec":{"replicas":3}}'];

test('two pods of one set, restarted together, leave it with as many as it had', async () => {
  const { cluster, restarts, putPod, putStatefulSet, scales } = await start();
  putStatefulSet();
  for (const name of ['db-0', 'db-1']) putPod(name, { kind: 'StatefulSet', name: 'db' });
  await Promise.all(['db-0', 'db-1'].map(name => restarts.restartPod(name, scope)));
  expect(scales()).toEqual(DOWN_AND_UP);
  expect(cluster.get('statefulsets', 'db').spec?.replicas).toBe(3);
});

test('the application’s end brings a set back at once, also when the cluster is away for a moment', async () => {
  const { cluster, restarts, putPod, putStatefulSet, scales } = await start({ pause: 60_000 });
  putStatefulSet();
  putPod('db-0', { kind: 'StatefulSet', name: 'db' });
  const restart = restarts.restartPod('db-0', scope);
  await eventually(() => expect(cluster.get('statefulsets', 'db').spec?.replicas).toBe(0));
  await cluster.disconnect();
  const end = restarts.asyncDispose();
  await cluster.connect();
  await Promise.all([end, restart]);
  expect(scales()).toEqual(DOWN_AND_UP);
});

test('a pod of its own is created again as it was, although the cluster refuses at first', async () => {
  const { cluster, restarts, putPod } = await start();
  const { metadata } = putPod('solo');
  let refusals = 1;
  cluster.beforeAnswer = ({ method, path }) => {
    if (method === 'POST' && path.endsWith('/pods') && refusals-- > 0) cluster.cutConnections();
  };
  await restarts.restartPod('solo', scope);
  const pod = cluster.get('pods', 'solo');
  expect(pod.metadata.uid).not.toBe(metadata.uid);
  expect(pod).toMatchObject({
    metadata: { labels: { app: 'web' } },
    spec: { containers: [{ name: 'main', image: 'one' }] },
  });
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
  await expect(restarts.restartPod('agent-x', scope)).rejects.toThrow('belongs to a DaemonSet');
  await expect(restarts.restartPod('secret', scope)).rejects.toThrow('pods "secret" not found');
  expect(telemetry.track).toHaveBeenLastCalledWith('kubernetesRestartPod', { error: '404 NotFound' });
  expect(cluster.list('pods')).toHaveLength(1);
});
