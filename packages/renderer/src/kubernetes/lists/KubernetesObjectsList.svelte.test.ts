/*
 * Checks what the lists of Kubernetes objects have in common, mostly on the list of config maps
 * and secrets, which needs two resources to be told before it is complete. Each test starts with
 * one object of either kind and changes the cluster while the list is shown: new deliveries,
 * another scope, another health. Many tests hold back an answer with a promise, look at the state
 * in between and then let it go. Where something must not appear, they first wait for a sign that
 * the change has arrived.
 */
import { tablePersistence } from '@velkor-desktop/ui';
import { tick } from 'svelte';
import { get } from 'svelte/store';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { FakeCluster } from '../../testing/fakeCluster.ts';
import { page } from '../../testing/fakePage.ts';
import ConfigMapSecretListScreen from '../configMapsSecrets/ConfigMapSecretListScreen.svelte';
import { kubernetesScope } from '../context/kubernetesScope.ts';
import { kubernetesCurrentHealth } from '../context/kubernetesStates.ts';
import PvcListScreen from '../persistentVolumeClaims/PvcListScreen.svelte';
import KubePodListScreen from '../pods/KubePodListScreen.svelte';

let cluster: FakeCluster;

beforeEach(() => {
  cluster = new FakeCluster();
  // The label is for the search test, which finds this object by a text that isn't its name.
  cluster.set('configmaps', { metadata: { name: 'settings', labels: { team: 'Blue' } } });
  cluster.set('secrets', { metadata: { name: 'login' } });
  page.answer({
    getConfigurationValue: async () => true,
    // Answers with the first button, which confirms the question before a deletion.
    showMessageBox: async ({ buttons }) => ({ response: String(buttons?.[0]) }),
    navigateToRoute: async () => ({ result: undefined }),
  });
});

test('rows keep their tick and their mark over deliveries, and are deleted where they were shown', async () => {
  // Keeps the deletion of the secret pending until the test refuses it, while that of the config
  // map succeeds at once.
  const { promise: refused, reject: refuse } = Promise.withResolvers<void>();
  const kubernetesDeleteConfigMap = vi.fn(async () => {});
  page.answer({ kubernetesDeleteConfigMap, kubernetesDeleteSecret: () => refused });
  const screen = await render(ConfigMapSecretListScreen);
  const row = (name: string) => screen.getByRole('row', { name, exact: true });
  await screen.getByTitle('Toggle all').click();
  // Delivers a new object under the same name after both rows were ticked. If the selection were
  // bound to the object instead of to what identifies it, the count would fall to 1.
  cluster.set('configmaps', { metadata: { name: 'settings' }, ...{ data: { a: '1' } } });
  await expect.element(screen.getByText('On 2 selected items.')).toBeVisible();
  await screen.getByTitle('Delete 2 selected items').click();

  // The scope goes along with the name, so that a deletion reaches the cluster and namespace where
  // the row was shown.
  await expect
    .poll(() => kubernetesDeleteConfigMap.mock.calls)
    .toEqual([['settings', cluster.scope, 'settings']]);
  expect(vi.mocked(window.showMessageBox).mock.calls[0]?.[0]).toMatchObject({
    title: 'Delete ConfigMaps and Secrets?',
    message: 'Are you sure you want to delete 2 ConfigMaps and Secrets?',
  });
  // Both rows are delivered again while marked. The config map's deletion has been accepted, but
  // the object is still there, and the secret's is undecided; neither mark may be lost.
  cluster.set('configmaps', { metadata: { name: 'settings' }, ...{ data: { a: '2', b: '' } } });
  cluster.set('secrets', { metadata: { name: 'login' } });
  await expect.element(row('settings').getByTitle('DELETING')).toBeVisible();
  await expect.element(row('login').getByTitle('DELETING')).toBeVisible();

  refuse(new Error('secrets are forbidden'));
  // A refused deletion takes back the mark, since the object stays.
  await expect.element(row('login').getByTitle('RUNNING')).toBeVisible();
  // The first message was the question, so the refusal is the second.
  expect(vi.mocked(window.showMessageBox).mock.calls[1]?.[0]).toMatchObject({
    message: expect.stringContaining('secrets are forbidden'),
  });
  // An accepted deletion leaves the row in place until the cluster reports the object as gone.
  cluster.remove('configmaps', 'settings');
  await expect.element(row('settings')).not.toBeInTheDocument();
});

test.each([
  ['configmaps', ConfigMapSecretListScreen, {}],
  ['persistentvolumeclaims', PvcListScreen, { status: { phase: 'Bound' } }],
] as const)(
  'of %s, one that is about to go is marked, whoever has deleted it',
  async (resource, List, fields) => {
    // The cluster sets this time on an object whose deletion has begun. Nothing is deleted from
    // this list, so the mark has to come from the object itself, for the claim even against its
    // phase of Bound.
    const deletionTimestamp = new Date();
    cluster.set(resource, { metadata: { name: 'old', deletionTimestamp }, ...fields });
    const screen = await render(List);
    await expect.element(screen.getByRole('row', { name: 'old' }).getByTitle('DELETING')).toBeVisible();
  },
);

test('finds an object by any of its texts', async () => {
  const screen = await render(ConfigMapSecretListScreen);
  // Matches the label 'Blue', so the search ignores case and covers texts that no column shows.
  await userEvent.fill(screen.getByLabelText('search ConfigMaps and Secrets'), 'blue');
  await expect.element(screen.getByRole('row', { name: 'login' })).not.toBeInTheDocument();
  // The button's name joins the object's name and its namespace, which is the detail below it.
  await screen.getByRole('button', { name: 'settings default' }).click();
  expect(window.navigateToRoute).toHaveBeenCalledWith('kubernetes', {
    kind: 'ConfigMap',
    name: 'settings',
    namespace: 'default',
  });
  // Nothing matches this, and the empty list then offers to clear the filter.
  await userEvent.fill(screen.getByLabelText('search ConfigMaps and Secrets'), 'red');
  await screen.getByRole('button', { name: 'Clear filter' }).click();
  await expect.element(screen.getByRole('row', { name: 'login' })).toBeVisible();
});

test('a search is told what it has found only once the cluster has said what there is', async () => {
  // Only the timeouts are faked, so that the delay before the announcement can be skipped while
  // promises and drawing go on as usual.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  // A new scope for which only config maps are told at first; the secrets are still unknown.
  cluster = new FakeCluster({ contextName: 'slow', namespace: 'default' });
  cluster.set('configmaps', { metadata: { name: 'settings' } });
  const screen = await render(ConfigMapSecretListScreen);
  await expect.element(screen.getByRole('row', { name: 'settings' })).toBeVisible();
  await userEvent.fill(screen.getByLabelText('search ConfigMaps and Secrets'), 'set');
  // Long enough for an announcement, if there were one. None may come, as a number given now could
  // be wrong once the secrets arrive.
  vi.advanceTimersByTime(1000);
  await tick();
  expect(screen.getByText(/^\d found$/).elements()).toEqual([]);
  cluster.set('secrets', { metadata: { name: 'set' } });
  // The match is exact because 'set' is also the start of 'settings'.
  await expect.element(screen.getByRole('row', { name: 'set', exact: true })).toBeVisible();
  vi.advanceTimersByTime(1000);
  // Now both kinds are told, and 'set' matches the config map 'settings' and the secret 'set',
  // hence 2.
  await expect.element(screen.getByText('2 found')).toBeInTheDocument();
});

test('leaves the saved columns alone, since the engines have a list of pods, too', async () => {
  const load = vi.fn(async () => []);
  // The same spy serves for loading and for resetting, so either use of the saved columns is
  // noticed.
  tablePersistence.storage = { load, save: async () => {}, reset: load };
  // The storage is shared by all tables, so it is taken away again even if the test fails.
  onTestFinished(() => {
    tablePersistence.storage = undefined;
  });
  cluster.set('pods', { metadata: { name: 'web' } });
  const screen = await render(KubePodListScreen);
  await expect.element(screen.getByRole('row', { name: 'web' })).toBeVisible();
  expect(load).not.toHaveBeenCalled();
});

test('another namespace has its own objects, and none is not said before the cluster has said it', async () => {
  const screen = await render(ConfigMapSecretListScreen);
  await expect.element(screen.getByRole('row', { name: 'login' })).toBeVisible();
  // Keeps the first cluster, to let it deliver something after the list has moved on.
  const former = cluster;
  cluster = new FakeCluster({ contextName: 'kind', namespace: 'prod' });
  await expect.element(screen.getByRole('row', { name: 'login' })).not.toBeInTheDocument();
  // The old rows are gone, but the new namespace has told nothing yet, and an empty list must not
  // be taken for an answer.
  expect(screen.getByText('No configmaps or secrets').elements()).toHaveLength(0);
  // A call without objects says that there are none. Both kinds have to say so before the list may
  // call itself empty.
  cluster.set('configmaps');
  cluster.set('secrets');
  await expect.element(screen.getByText('No configmaps or secrets')).toBeVisible();
  // What was on its way is told late.
  former.set('configmaps', { metadata: { name: 'late' } });
  // Gives the list a chance to draw the late object, without which its absence would mean little.
  await tick();
  expect(screen.getByRole('row', { name: 'late' }).elements()).toEqual([]);
});

test('what is wrong with the cluster can be read while it is looked at again', async () => {
  cluster = new FakeCluster(
    { contextName: 'lost', namespace: 'default' },
    { reachable: false, checking: true },
  );
  const screen = await render(ConfigMapSecretListScreen);
  // Waits until the health has arrived; before that the text would be absent anyway.
  await expect.poll(() => get(kubernetesCurrentHealth)?.contextName).toBe('lost');
  expect(screen.getByText('No configmaps or secrets').elements()).toHaveLength(0);
  cluster.health = { reachable: false, errorMessage: 'no route to it' };
  // A changed health is passed on by the refresh, not by the assignment.
  cluster.refresh();
  await expect.element(screen.getByText('no route to it')).toBeVisible();
  expect(screen.getByText('No configmaps or secrets').elements()).toHaveLength(0);
  // Keeps the error message and adds only that a check is running, so the text has to stay
  // readable meanwhile.
  cluster.health = { ...cluster.health, checking: true };
  cluster.refresh();
  await expect.poll(() => get(kubernetesCurrentHealth)?.checking).toBe(true);
  await tick();
  expect(screen.getByText('no route to it').elements()).toHaveLength(1);
});

test('whoever waits for what the cluster fails to tell can read why', async () => {
  // Neither kind is ever delivered here, so the list would wait without end if it didn't show the
  // reason.
  cluster = new FakeCluster(
    { contextName: 'half', namespace: 'default' },
    { offline: true, errorMessage: 'try later' },
  );
  const screen = await render(ConfigMapSecretListScreen);
  await expect.element(screen.getByText('try later')).toBeVisible();
});

test('what the user has to do for the login can be read beside what is known of the cluster', async () => {
  // The comma directly after the address must not become part of the link, which the click below
  // finds by its exact target.
  const loginPrompt = 'Open https://login.example/device, and enter AB-12.';
  cluster = new FakeCluster({ contextName: 'kind', namespace: 'default' }, { loginPrompt });
  cluster.set('configmaps', { metadata: { name: 'settings' } });
  // Tells that there are no secrets, so the list is complete and the prompt stands beside it
  // rather than in its place.
  cluster.set('secrets');
  page.answer({ openExternal: async () => {} });
  const screen = await render(ConfigMapSecretListScreen);
  await expect.element(screen.getByRole('row', { name: 'settings' })).toBeVisible();
  await expect.element(screen.getByRole('status', { name: 'Login' })).toMatchTextContent(/enter AB-12\./);
  await screen.getByRole('link', { name: 'https://login.example/device' }).click();
  expect(window.openExternal).toHaveBeenCalledWith('https://login.example/device');
});

test('applies files where the list is, and counts what came of it', async () => {
  // A cluster can call its kinds whatever it likes, and the message is markdown.
  const kubernetesApplyResourcesFromFile = vi.fn(async () =>
    ['Deployment', '<input>', '<input>'].map(kind => ({ kind })),
  );
  // Two files are chosen, and they have to go out in one call, with one message for both.
  page.answer({ openDialog: async () => ['/a.yaml', '/b.yaml'], kubernetesApplyResourcesFromFile });
  const screen = await render(ConfigMapSecretListScreen);
  const { contextName, namespace } = cluster.scope;
  // The files are applied to the current context and namespace, so these have to be known before
  // the click.
  await expect.poll(() => get(kubernetesScope)).toEqual(cluster.scope);
  await expect.element(screen.getByRole('row', { name: 'login' })).toBeVisible();
  await screen.getByRole('button', { name: 'Apply YAML' }).click();
  // Three results are grouped by kind into 1 and 2. The kind that looks like markup is escaped
  // with a single backslash, which the string here has to write as two.
  await expect
    .poll(() => vi.mocked(window.showMessageBox).mock.calls[0]?.[0].message)
    .toBe('Successfully applied 3 resources (1 Deployment, 2 \\<input>).');
  expect(kubernetesApplyResourcesFromFile.mock.calls).toEqual([
    [contextName, ['/a.yaml', '/b.yaml'], namespace],
  ]);
});

test.each([
  ['Successfully applied 1 Pod.', async () => [{ kind: 'Pod' }]],
  ['Could not apply Kubernetes YAML: no', () => Promise.reject(new Error('no'))],
])('who has gone to another cluster meanwhile is told where that was: %s', async (message, answer) => {
  const { promise: end, resolve: finish } = Promise.withResolvers<void>();
  // The answer, good or bad, is held back until finish is called, so that the scope can change
  // while the files are being applied.
  const kubernetesApplyResourcesFromFile = vi.fn(() => end.then(answer));
  page.answer({ openDialog: async () => ['/a.yaml'], kubernetesApplyResourcesFromFile });
  const screen = await render(ConfigMapSecretListScreen);
  await expect.poll(() => get(kubernetesScope)).toEqual(cluster.scope);
  await screen.getByRole('button', { name: 'Apply YAML' }).click();
  await expect.poll(() => kubernetesApplyResourcesFromFile.mock.calls.length).toBe(1);
  // The user moves on to another context. The message still has to name "kind", where the files
  // went.
  cluster.scope = { contextName: 'prod', namespace: 'default' };
  cluster.refresh();
  // Letting the answer go before the new scope has arrived would test nothing, as both contexts
  // would still be the same.
  await expect.poll(() => get(kubernetesScope)).toEqual(cluster.scope);
  finish();
  // Splits the message at its line breaks, so that the result and the note on the context are
  // compared without regard to the blank space between them.
  await expect
    .poll(() => vi.mocked(window.showMessageBox).mock.calls[0]?.[0].message?.split(/\s*\n\s*/))
    .toEqual([message, 'This was in the context "kind".']);
});

test('the field for the namespace keeps the focus while the cluster is asked anew', async () => {
  const screen = await render(ConfigMapSecretListScreen);
  // The button's name goes on after the colon, so only its start is matched.
  const field = screen.getByRole('button', { name: /^Namespace:/ });
  await expect.poll(() => get(kubernetesScope)).toEqual(cluster.scope);
  await expect.element(field).toBeEnabled();
  // Unreachable but being checked: the outcome is open, so the field stays enabled.
  cluster.health = { reachable: false, checking: true };
  cluster.refresh();
  await expect.poll(() => get(kubernetesCurrentHealth)?.checking).toBe(true);
  await tick();
  // It can't have the focus otherwise.
  expect(field.element()).toBeEnabled();
  // The check is over and the cluster is out of reach, which is when the field is disabled.
  cluster.health = { reachable: false };
  cluster.refresh();
  await expect.element(field).toBeDisabled();
});
