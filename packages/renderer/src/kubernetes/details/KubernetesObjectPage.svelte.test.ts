/*
 * Drives the page of a single Kubernetes object in a browser, with a fake cluster behind it that
 * the tests fill, change and empty. A test usually sends the router to a tab, renders the frame
 * and then publishes changes, polling because they reach the screen later. Much of it concerns the
 * kube tab, where typed text has to survive changes of the object, failed applies and visits to
 * other tabs, yet must not leak into another object of the same name.
 */
import { get } from 'svelte/store';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-svelte';
import { router } from '../../navigation/Router.ts';
import { FakeCluster } from '../../testing/fakeCluster.ts';
import { page } from '../../testing/fakePage.ts';
import RouteTableFrame from '../../testing/RouteTableFrame.svelte';
import { kubernetesScope } from '../context/kubernetesScope.ts';

/**
 * The tab is missing here; open appends it.
 */
const path = '/kubernetes/configmapsSecrets/configmap/settings/default';
/**
 * The second label is one the page keeps back until Internal Labels is clicked.
 */
const metadata = { name: 'settings', labels: { app: 'web', 'pod-template-hash': 'f00' } };

/**
 * Helpers read this variable when they are called, so they write to whichever cluster is current,
 * also after a test has replaced it.
 */
let cluster: FakeCluster;

/**
 * Replaces the config map's data under the same name. The logo is 1024 characters before base64,
 * and that decoded size is what the page shows, not the longer encoded one.
 */
const publish = (data: Record<string, string>): void =>
  cluster.set('configmaps', { metadata, ...{ data, binaryData: { logo: btoa('0'.repeat(1024)) } } });

/**
 * The route is set before rendering, so that the frame starts on the wanted tab.
 */
async function open(tab: string) {
  router.goto(`${path}/${tab}`);
  return render(RouteTableFrame);
}

beforeEach(async () => {
  cluster = new FakeCluster();
  publish({ color: 'blue' });
  // The page has heard which cluster takes the place of the former test's.
  await expect.poll(() => get(kubernetesScope)).toEqual(cluster.scope);
});

// Before the next test, which would hear of what the screen ends.
afterEach(cleanup);

test('shows what there is, and leaves when it is gone', async () => {
  const screen = await open('summary');
  await expect.element(screen.getByText('logo: 1024 bytes')).toBeVisible();
  await expect.element(screen.getByText('app: web')).toBeVisible();
  // An immediate check is enough, because the neighbouring label is already visible by now.
  expect(screen.getByText('pod-template-hash: f00').elements()).toHaveLength(0);
  await screen.getByRole('button', { name: 'Internal Labels' }).click();
  await expect.element(screen.getByText('pod-template-hash: f00')).toBeVisible();
  publish({ color: 'red' });
  await expect.element(screen.getByText('red')).toBeVisible();

  cluster.remove('configmaps', 'settings');
  // Once its object is gone, the page must navigate away by itself.
  await expect.poll(() => get(router).path).not.toContain(path);
});

test('shows events once the cluster has told of them, and goes on with the same ones', async () => {
  router.goto('/kubernetes/services/web/default/summary');
  cluster.set('services', { metadata: { name: 'web' } });
  const screen = await render(RouteTableFrame);
  await expect.element(screen.getByText('Events', { exact: true })).toBeVisible();
  await expect.element(screen.getByText('Loading...')).toBeVisible();
  // Told without any items, the cluster has answered that there are no events, which differs from
  // not having answered yet.
  cluster.set('events');
  await expect.element(screen.getByText('No events')).toBeVisible();

  // The event is tied to the service by uid; the service was set without one of its own, and web
  // is its name.
  const involvedObject = { uid: 'web' };
  cluster.set('events', { metadata: { name: 'one' }, ...{ involvedObject, message: 'pulled it' } });
  await expect.element(screen.getByText('pulled it')).toBeVisible();
  const message = screen.getByText('pulled it').element();
  // Where the object changes each second, its events can still be read and copied.
  cluster.set('services', { metadata: { name: 'web' }, ...{ spec: { clusterIP: '10.0.0.7' } } });
  await expect.element(screen.getByText('10.0.0.7')).toBeVisible();
  // toBe compares the DOM node itself: an equal text in a newly made element would fail, and a
  // user's selection would be lost with the old one.
  expect(screen.getByText('pulled it').element()).toBe(message);
});

test('says why there is nothing to see yet, and shows the object once the cluster is there', async () => {
  // Takes the place of the reachable cluster from beforeEach before the page is opened.
  cluster = new FakeCluster(
    { contextName: 'lost', namespace: 'default' },
    { reachable: false, errorMessage: 'no route' },
  );
  const screen = await open('summary');
  await expect.element(screen.getByText('no route')).toBeVisible();
  // The error has to be cleared before the refresh, and the object comes last, as it would after a
  // reconnection.
  cluster.health = {};
  cluster.refresh();
  publish({ color: 'blue' });
  await expect.element(screen.getByText('blue')).toBeVisible();
});

test('deletes what was asked about, although another object has taken its place since', async () => {
  // The test holds the answer back, so the question stays open while the object is exchanged.
  const { promise: answer, resolve: say } = Promise.withResolvers<{ response: string }>();
  const kubernetesDeleteConfigMap = vi.fn(async () => {});
  page.answer({ kubernetesDeleteConfigMap, showMessageBox: () => answer });
  const screen = await open('summary');
  await screen.getByRole('button', { name: 'Delete ConfigMap' }).click();
  // Without this wait the exchange could happen before the question is asked, and the test would
  // prove nothing.
  await expect.poll(() => vi.mocked(window.showMessageBox).mock.calls.length).toBe(1);
  // The new object arrives before the old one goes, so the name is never without an object and the
  // page has no cause to leave.
  cluster.set('configmaps', { metadata: { ...metadata, uid: 'other' }, ...{ data: { color: 'red' } } });
  cluster.remove('configmaps', 'settings');
  await expect.element(screen.getByText('red')).toBeVisible();
  say({ response: 'Delete' });
  // The last argument is the uid of the object asked about, settings, and not that of its
  // successor, other.
  await expect
    .poll(() => kubernetesDeleteConfigMap.mock.calls)
    .toEqual([['settings', cluster.scope, 'settings']]);
});

test('stays with a pod that comes back after its restart', async () => {
  // The uid ends the IP address, so the address on screen tells which of the two pods is shown.
  const put = (uid: string): void =>
    cluster.set('pods', { metadata: { name: 'web', uid }, ...{ status: { podIP: `10.0.0.${uid}` } } });
  put('1');
  page.answer({ countRestartedKubernetesPods: async () => 1, restartKubernetesPod: async () => {} });
  router.goto('/kubernetes/pods/web/default/summary');
  const screen = await render(RouteTableFrame);
  await screen.getByRole('button', { name: 'Restart Pod' }).click();
  await expect.element(screen.getByTitle('RESTARTING')).toBeVisible();
  cluster.remove('pods', '1');
  // For this long there is no pod of that name; a page that left at once would miss the new one.
  await new Promise(resolve => setTimeout(resolve, 200));
  put('2');
  await expect.element(screen.getByText('10.0.0.2')).toBeVisible();
});

test('what was typed stays while the object changes and others are looked at; a refusal says why, and nothing is lost', async () => {
  // Each apply is refused, which lets the test see what becomes of the typed text.
  const kubernetesApplyResourcesFromYAML = vi.fn(async () => {
    throw new Error('color: must be green');
  });
  page.answer({ kubernetesApplyResourcesFromYAML, showMessageBox: async () => ({ response: 'Dismiss' }) });
  const screen = await open('kube');
  const editor = screen.getByRole('textbox');
  const text = () => editor.element().textContent;
  const button = (name: string) => screen.getByRole('button', { name });
  await expect.poll(text).toContain('color: blue');
  // Nothing has been typed yet, so the text follows the cluster, and white becomes what the user
  // begins with.
  publish({ color: 'white' });
  await expect.poll(text).toContain('color: white');
  // The text equals what the cluster told last, so there is nothing to apply.
  await expect.element(button('Apply changes to cluster')).toBeDisabled();

  await editor.click();
  // Control+End puts the caret behind the last line. A YAML comment changes the text but not the
  // data, and still counts as typed.
  await userEvent.keyboard('{Control>}{End}{/Control}# mine');
  // From here on the cluster's text says black while the draft goes on from white.
  publish({ color: 'black' });
  await expect.element(button('Apply changes to cluster')).toBeEnabled();
  await expect.poll(text).toContain('# mine');
  // Other tabs and pages can be looked at meanwhile.
  router.goto(`${path}/summary`);
  await expect.element(screen.getByText('logo: 1024 bytes')).toBeVisible();
  router.goto(`${path}/kube`);
  await expect.element(button('Apply changes to cluster')).toBeEnabled();
  await button('Apply changes to cluster').click();
  await expect
    .poll(() => vi.mocked(window.showMessageBox).mock.calls[0]?.[0])
    .toMatchObject({
      title: 'Apply Kubernetes YAML Failed',
      message: expect.stringContaining('must be green'),
    });
  // The user has begun with this one, and hasn't made it black.
  expect(kubernetesApplyResourcesFromYAML.mock.calls).toEqual([
    ['kind', expect.stringContaining('# mine'), expect.stringContaining('color: white')],
  ]);
  await expect.poll(text).toContain('# mine');

  // Reverting goes to the cluster's latest text, black, and not back to the white that the typing
  // began with.
  await button('Revert changes').click();
  await expect.poll(text).toContain('color: black');
  await expect.element(button('Revert changes')).toBeDisabled();
});

test('after another manifest was applied in its place, the object’s own text is there again', async () => {
  const kubernetesApplyResourcesFromYAML = vi.fn(async () => [{ kind: 'ConfigMap' }]);
  page.answer({ kubernetesApplyResourcesFromYAML, showMessageBox: async () => ({ response: 'Dismiss' }) });
  const screen = await open('kube');
  const editor = screen.getByRole('textbox');
  await expect.poll(() => editor.element().textContent).toContain('color: blue');
  await editor.click();
  // Selecting everything first replaces the whole text. The pasted manifest lacks this object's
  // uid, so the draft doesn't take it for the object's own.
  await userEvent.keyboard('{Control>}a{/Control}kind: Pasted');
  await screen.getByRole('button', { name: 'Apply changes to cluster' }).click();
  await expect.poll(() => editor.element().textContent).toContain('color: blue');
  // The text from before the typing is still passed along as the original.
  expect(kubernetesApplyResourcesFromYAML).toHaveBeenCalledWith(
    'kind',
    'kind: Pasted',
    expect.stringContaining('uid: settings'),
  );
});

test('a blank that was typed keeps no old text', async () => {
  const screen = await open('kube');
  const text = () => screen.getByRole('textbox').element().textContent;
  await expect.poll(text).toContain('color: blue');
  await screen.getByRole('textbox').click();
  // A trailing space makes the text differ while its YAML means the same, so it isn't worth
  // keeping for long.
  await userEvent.keyboard('{Control>}{End}{/Control} ');
  // Waits until the space has arrived; published earlier, the red would simply replace an
  // unchanged text.
  await expect.element(screen.getByRole('button', { name: 'Revert changes' })).toBeEnabled();
  publish({ color: 'red' });
  // More may be typed behind it, also after a look at another window, which takes the focus from this one.
  screen
    .getByRole('textbox')
    .element()
    .dispatchEvent(new FocusEvent('focusout', { bubbles: true }));
  // Nothing is supposed to change, so there is no event to poll for; the pause gives a wrong
  // update time to show.
  await new Promise(resolve => setTimeout(resolve, 100));
  expect(text()).toContain('color: blue');
  // Leaving the tab gives up the blank, and the newer text is there on return.
  router.goto(`${path}/summary`);
  await expect.element(screen.getByText('logo: 1024 bytes')).toBeVisible();
  router.goto(`${path}/kube`);
  await expect.poll(text).toContain('color: red');

  await screen.getByRole('textbox').click();
  await userEvent.keyboard('{Control>}{End}{/Control} ');
  publish({ color: 'white' });
  await new Promise(resolve => setTimeout(resolve, 100));
  expect(text()).toContain('color: red');
  // A click elsewhere on the page also ends the typing, unlike the loss of focus above, so the
  // held-back white comes through.
  await screen.getByText('settings').first().click();
  await expect.poll(text).toContain('color: white');
});

test('shows what the cluster made of the changes, even if it told of that before it answered', async () => {
  // The new object is published before the answer, and the pause leaves the page time to hear of
  // it.
  const kubernetesApplyResourcesFromYAML = vi.fn(async () => {
    publish({ color: 'green' });
    await new Promise(resolve => setTimeout(resolve, 200));
    return [{ kind: 'ConfigMap' }];
  });
  page.answer({ kubernetesApplyResourcesFromYAML, showMessageBox: async () => ({ response: 'Dismiss' }) });
  const screen = await open('kube');
  const editor = screen.getByRole('textbox');
  await expect.poll(() => editor.element().textContent).toContain('color: blue');
  await editor.click();
  await userEvent.keyboard('{Control>}{End}{/Control}# mine');
  await screen.getByRole('button', { name: 'Apply changes to cluster' }).click();
  // As the base has moved to green meanwhile, the applied text must not overwrite it.
  await expect.poll(() => editor.element().textContent).toContain('color: green');
});

test('what was applied stays to be seen until the cluster tells of it', async () => {
  // This cluster accepts the text but never publishes an outcome.
  const kubernetesApplyResourcesFromYAML = vi.fn(async () => [{ kind: 'ConfigMap' }]);
  page.answer({ kubernetesApplyResourcesFromYAML, showMessageBox: async () => ({ response: 'Dismiss' }) });
  const screen = await open('kube');
  const text = () => screen.getByRole('textbox').element().textContent;
  await expect.poll(text).toContain('color: blue');
  await screen.getByRole('textbox').click();
  await userEvent.keyboard('{Control>}{End}{/Control}# mine');
  await screen.getByRole('button', { name: 'Apply changes to cluster' }).click();
  // The applied text now serves as the base, so it no longer counts as changed.
  await expect.element(screen.getByRole('button', { name: 'Revert changes' })).toBeDisabled();
  // Going into the editor and out again would drop an unsaved blank; the applied text must not
  // fall back to the older one.
  await screen.getByRole('textbox').click();
  await screen.getByText('settings').first().click();
  await new Promise(resolve => setTimeout(resolve, 100));
  expect(text()).toContain('# mine');
});

test('what was typed stays when somebody replaces the object, and is not for the next one of its name', async () => {
  // With a uid of its own, each object can be told from the next although they share the name
  // settings.
  const put = (uid: string, color: string): void =>
    cluster.set('configmaps', { metadata: { ...metadata, uid }, ...{ data: { color } } });
  // The object from beforeEach has to go, or two would bear the same name.
  cluster.remove('configmaps', 'settings');
  put('first', 'blue');
  const screen = await open('kube');
  const editor = screen.getByRole('textbox');
  await expect.poll(() => editor.element().textContent).toContain('color: blue');
  await editor.click();
  await userEvent.keyboard('{Control>}{End}{/Control}# mine');
  await expect.element(screen.getByRole('button', { name: 'Revert changes' })).toBeEnabled();
  cluster.remove('configmaps', 'first');
  // The page gets time to notice that the object is gone before the next one appears.
  await new Promise(resolve => setTimeout(resolve, 100));
  put('next', 'red');
  // Other tabs can be looked at meanwhile.
  router.goto(`${path}/summary`);
  // The summary still shows the old object's blue, although a red one holds the name by now.
  await expect.element(screen.getByText('blue')).toBeVisible();
  router.goto(`${path}/kube`);
  await expect.poll(() => editor.element().textContent).toContain('# mine');
  // Leaving the object's page altogether ends the draft, so the return starts with the next
  // object's text.
  router.goto('/kubernetes/configmapsSecrets');
  await expect.element(screen.getByRole('row', { name: 'settings' })).toBeVisible();
  router.goto(`${path}/kube`);
  await expect.poll(() => editor.element().textContent).toContain('color: red');

  await editor.click();
  await userEvent.keyboard('{Control>}{End}{/Control}# mine');
  await expect.element(screen.getByRole('button', { name: 'Revert changes' })).toBeEnabled();
  // This time nothing follows, and only the typed text holds the page open; once it is reverted,
  // the page leaves.
  cluster.remove('configmaps', 'next');
  await screen.getByRole('button', { name: 'Revert changes' }).click();
  await expect.poll(() => get(router).path).not.toContain(path);
});

test('of a pod that is gone, only what was typed into its text keeps the page, which shows nothing of the next one', async () => {
  // Setting the same uid with a deletion time marks the pod as ending, while a new uid makes it
  // another pod.
  const put = (uid: string, deletionTimestamp?: Date): void =>
    cluster.set('pods', {
      metadata: { name: 'web', uid, deletionTimestamp },
      ...{
        spec: { containers: [{ name: 'nginx', ports: [{ containerPort: 80 }] }] },
        status: { containerStatuses: [{ name: 'nginx' }] },
      },
    });
  // The logs tab is opened below and asks for these; empty answers suffice.
  page.answer({ kubernetesReadPodLog: async () => {}, kubernetesReadPastPodLog: async () => '' });
  put('first');
  const pod = '/kubernetes/pods/web/default';
  router.goto(`${pod}/kube`);
  const screen = await render(RouteTableFrame);
  await expect.poll(() => screen.getByRole('textbox').element().textContent).toContain('uid: first');
  await screen.getByRole('textbox').click();
  await userEvent.keyboard('{Control>}{End}{/Control}# mine');
  router.goto(`${pod}/logs`);
  const logs = screen.getByRole('link', { name: 'Logs' });
  await expect.element(logs).toHaveAttribute('aria-current', 'page');
  // The pod still exists while it is being deleted, so the page stays on the logs.
  put('first', new Date());
  await expect.element(screen.getByText('Deleting...')).toBeVisible();
  expect(get(router).path).toBe(`${pod}/logs`);

  cluster.remove('pods', 'first');
  put('next');
  await expect.element(screen.getByText('Deleted', { exact: true })).toBeVisible();
  await expect.poll(() => screen.getByRole('textbox').element().textContent).toContain('# mine');
  // Logs make no sense for a pod that is gone, so the page has moved to the tab with the typed
  // text by itself.
  expect(get(router).path).toBe(`${pod}/kube`);
  const others = [
    logs,
    screen.getByRole('link', { name: 'Terminal' }),
    screen.getByRole('button', { name: 'Delete Pod' }),
  ];
  // A locator without a match yields an empty list, so the combined list is empty only if all
  // three are absent.
  expect(others.flatMap(other => other.elements())).toEqual([]);
  router.goto(`${pod}/summary`);
  await expect.element(screen.getByText('80/TCP')).toBeVisible();
  // The port of the old pod is still listed, but no longer offered for forwarding.
  expect(screen.getByRole('button', { name: 'Forward...' }).elements()).toEqual([]);

  router.goto(`${pod}/kube`);
  // With the typed text given up, nothing ties the page to the old pod, and it turns to the next
  // one with its tabs restored.
  await screen.getByRole('button', { name: 'Revert changes' }).click();
  await expect.poll(() => screen.getByRole('textbox').element().textContent).toContain('uid: next');
  await expect.element(logs).toBeVisible();
});
