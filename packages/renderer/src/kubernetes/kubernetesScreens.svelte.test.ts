/*
 * Renders whole Kubernetes screens in a real browser against a fake cluster and checks the texts
 * and states that a user would see. A fresh cluster and fresh answers to the window's calls are
 * set up before each test, which then puts in its own objects and renders a screen. What the
 * cluster holds arrives asynchronously, so a test first waits for something that has to appear,
 * and only then checks what has to be absent or uncalled.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page as browserPage } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { router } from '../navigation/Router.ts';
import { FakeCluster } from '../testing/fakeCluster.ts';
import { page } from '../testing/fakePage.ts';
import DeploymentDetailsScreen from './deployments/DeploymentDetailsScreen.svelte';
import DeploymentListScreen from './deployments/DeploymentListScreen.svelte';
import NodeDetailsScreen from './nodes/NodeDetailsScreen.svelte';
import PvcDetailsScreen from './persistentVolumeClaims/PvcDetailsScreen.svelte';
import KubePodListScreen from './pods/KubePodListScreen.svelte';

let cluster: FakeCluster;

beforeEach(() => {
  cluster = new FakeCluster();
  // The message box resolves without a response, so a question counts as not confirmed. The pod
  // test below relies on this: its questions must not lead to a restart.
  page.answer({ getKubernetesPortForwards: async () => [], showMessageBox: async () => ({}) });
});

test('a deployment tells of its containers and events', async () => {
  const container = { name: 'web', image: 'shop:1', env: [{ name: 'MODE', value: 'fast' }] };
  const sidecar = { name: 'proxy', image: 'proxy:2', restartPolicy: 'Always' };
  cluster.set('deployments', {
    metadata: { name: 'shop', uid: 'one' },
    ...{
      spec: {
        replicas: 1,
        selector: { matchLabels: { app: 'shop' } },
        template: { spec: { containers: [container], initContainers: [sidecar] } },
      },
    },
    ...{ status: { replicas: 2, conditions: [{ type: 'Available', status: 'False', reason: 'Few' }] } },
  });
  // Both events are delivered, but only the first one's uid is that of the deployment, so the
  // screen has to filter them.
  cluster.set(
    'events',
    { metadata: { name: 'a' }, ...{ involvedObject: { uid: 'one' }, message: 'Scaled up' } },
    { metadata: { name: 'b' }, ...{ involvedObject: { uid: 'two' }, message: 'Of another' } },
  );
  // The summary is chosen by the route, so this comes before the screen is rendered.
  router.goto('/summary');
  const screen = await render(DeploymentDetailsScreen, { name: 'shop', namespace: 'default' });
  // Desired comes from the spec (1) and Total from the status (2). Counts that the status leaves
  // out read N/A rather than 0.
  const replicas = 'Desired: 1, Updated: N/A, Total: 2, Available: N/A, Unavailable: N/A';
  for (const text of [replicas, 'shop:1', 'proxy:2', 'MODE: fast', 'app: shop', 'Few', 'Scaled up']) {
    await expect.element(screen.getByText(text, { exact: true })).toBeVisible();
  }
  // This proves something only because the loop has already waited for 'Scaled up', which comes
  // from the same delivery of events.
  expect(screen.getByText('Of another').elements()).toEqual([]);
});

test('the list tells of deployments that are refused or paused', async () => {
  // The status has no replica counts, so the list has to show 0 of the 3 that the spec asks for.
  const put = (name: string, type: string, reason: string) =>
    cluster.set('deployments', {
      metadata: { name },
      ...{ spec: { replicas: 3 }, status: { conditions: [{ type, reason, status: 'True' }] } },
    });
  put('a', 'ReplicaFailure', 'FailedCreate');
  put('b', 'Progressing', 'DeploymentPaused');
  // The expected texts span several columns, so the window gets a fixed size instead of whatever
  // the runner starts with.
  await browserPage.viewport(1000, 700);
  const screen = await render(DeploymentListScreen);
  await expect
    .element(screen.getByRole('row', { name: 'a' }))
    .toHaveTextContent('a default Replica Failure 0 / 3');
  await expect.element(screen.getByRole('row', { name: 'b' })).toHaveTextContent('b default Paused 0 / 3');
});

test('a node tells of what was noted on it, where its uid is unknown', async () => {
  cluster.set('nodes', { metadata: { name: 'node-1', uid: 'one' } });
  // An event can carry the node's name where its uid belongs. So 'one' and 'node-1' both have to
  // match this node, while 'node-2' matches neither its uid nor its name.
  cluster.set(
    'events',
    { metadata: { name: 'a' }, ...{ involvedObject: { uid: 'one' }, message: 'Node is ready' } },
    { metadata: { name: 'b' }, ...{ involvedObject: { uid: 'node-1' }, message: 'Disk is full' } },
    { metadata: { name: 'c' }, ...{ involvedObject: { uid: 'node-2' }, message: 'Of another' } },
  );
  router.goto('/summary');
  const screen = await render(NodeDetailsScreen, { name: 'node-1' });
  for (const text of ['Node is ready', 'Disk is full'])
    await expect.element(screen.getByText(text)).toBeVisible();
  expect(screen.getByText('Of another').elements()).toEqual([]);
});

test('a claim tells of its conditions, also without their times', async () => {
  // The time is null, not merely left out, and has to read N/A instead of being formatted as a
  // date.
  const condition = { type: 'Resizing', status: 'True', lastProbeTime: null };
  cluster.set('persistentvolumeclaims', {
    metadata: { name: 'data' },
    ...{ status: { conditions: [condition] } },
  });
  router.goto('/summary');
  const screen = await render(PvcDetailsScreen, { name: 'data', namespace: 'default' });
  await expect.element(screen.getByText('LastProbeTime: N/A,', { exact: false })).toBeVisible();
});

test('a pod is restarted where it was shown, with others only after a question, and a refusal is told', async () => {
  cluster.set('pods', { metadata: { name: 'web' }, ...{ status: { phase: 'Running' } } });
  const restartKubernetesPod = vi.fn(() => Promise.reject(new Error('pods are forbidden')));
  let count = 8;
  // Holds back the count until the test has seen the state in between. Once resolved it stays so,
  // and later restarts get the count of that moment: first 8, then 1.
  const { promise: counting, resolve: endCounting } = Promise.withResolvers<void>();
  const countRestartedKubernetesPods = () => counting.then(() => count);
  page.answer({ countRestartedKubernetesPods, restartKubernetesPod });
  const screen = await render(KubePodListScreen);
  const restart = async (): Promise<void> => {
    await screen.getByRole('row', { name: 'web' }).getByRole('button', { name: 'kebab menu' }).click();
    await screen.getByTitle('Restart Pod').click();
  };
  const message = () => vi.mocked(window.showMessageBox).mock.lastCall?.[0].message;
  await restart();
  // The pod is marked from the click on, while the count is still awaited.
  await expect.element(screen.getByTitle('RESTARTING')).toBeVisible();
  endCounting();
  await expect.poll(message).toContain('restart all 8 pods');
  await expect.element(screen.getByTitle('RUNNING')).toBeVisible();
  // The mark has gone back to RUNNING by now, so the unconfirmed restart is over and a call would
  // have been recorded.
  expect(restartKubernetesPod).not.toHaveBeenCalled();

  // A pod that restarts alone needs no question, so the call goes out at once, with the scope in
  // which the pod was shown.
  count = 1;
  await restart();
  await expect.poll(() => restartKubernetesPod.mock.calls).toEqual([['web', cluster.scope, 'web']]);
  await expect.poll(message).toBe('Error while restarting pod web: pods are forbidden');
  await expect.element(screen.getByTitle('RUNNING')).toBeVisible();

  // The count is still 1, so this question comes from the pod having finished, not from others
  // being restarted with it.
  cluster.set('pods', { metadata: { name: 'web' }, ...{ status: { phase: 'Succeeded' } } });
  await expect.element(screen.getByTitle('SUCCEEDED')).toBeVisible();
  await restart();
  await expect.poll(message).toBe('Are you sure you want to run web again and lose its log?');
  // The one call is the refused restart from before; the question about the log has added none.
  expect(restartKubernetesPod).toHaveBeenCalledOnce();
});
