/*
 * Renders the pods list in a browser against faked window calls and stores filled through publish.
 * The tests follow the search text as tabs and the clear button change it, the dots that sum up a
 * pod's containers, and the start of a first pod that fails halfway. The last one records the
 * calls in one array, because their order matters as much as their arguments.
 */
import '../testing/fakePage.ts';
import { get } from 'svelte/store';
import { beforeEach, expect, test, vi } from 'vitest';
import { page as browserPage, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { HELLO_IMAGE } from '../containers/helloImage.ts';
import { router } from '../navigation/Router.ts';
import { providerInfos } from '../stores/providerInfos.ts';
import { page } from '../testing/fakePage.ts';
import { containerConnectionInfo, providerInfo } from '../testing/providerRecords.ts';
import PodListScreen from './PodListScreen.svelte';
import { PodUtils } from './PodUtils.ts';
import { podSearchPattern, podsInfos } from './podsInfos.ts';

const podUtils = new PodUtils();
const machine = containerConnectionInfo({
  name: 'machine',
  type: 'velkor',
  endpoint: { socketPath: '/run/velkor.sock' },
});

/**
 * Takes a name, a status and the states of the containers for a pod. Containers are named c0, c1
 * and so on by position. The id begins with the name, so the short id of many is its first eight
 * characters, many-012.
 */
function publish(...pods: [name: string, status: string, ...containers: string[]][]): void {
  const records = pods.map(([Name, Status, ...containers]) =>
    podUtils.getPodInfoUI({
      ...{ Id: `${Name}-0123456789`, Name, Status, Created: '2026-01-01T00:00:00Z', kind: 'velkor' },
      ...{ engineId: 'docker.machine', engineName: 'Velkor' },
      Containers: containers.map((state, index) => ({ Id: `${index}`, Names: `c${index}`, Status: state })),
    }),
  );
  podsInfos.set(records);
}

// The stores belong to their modules and outlive a test, so the search and the pods are reset
// before the next one.
beforeEach(() => {
  podSearchPattern.set('');
  publish();
  providerInfos.set([providerInfo({ containerConnections: [containerConnectionInfo(), machine] })]);
  page.answer({ getContributedMenus: async () => [], getConfigurationValue: async () => true });
});

test('a tab keeps the search, and clearing the search keeps the tab', async () => {
  publish(['web', 'running'], ['web-old', 'exited'], ['db', 'exited']);
  const screen = await render(PodListScreen);
  const search = screen.getByLabelText('search pods');
  // Without exact, the name web would match the row of web-old too.
  const row = (name: string) => screen.getByRole('row', { name, exact: true });
  await userEvent.fill(search, 'web');
  await screen.getByRole('button', { name: 'Stopped' }).click();
  // The tab adds its word to the free text. The Running tab later swaps that word instead of
  // adding a second one.
  await expect.element(search).toHaveValue('web is:stopped');
  await expect.element(row('web-old')).toBeVisible();
  await expect.element(row('web')).not.toBeInTheDocument();
  await screen.getByRole('button', { name: 'Running' }).click();
  await expect.element(search).toHaveValue('web is:running');

  await userEvent.fill(search, 'nothing is:stopped');
  await screen.getByRole('button', { name: 'Clear filter' }).click();
  // Clearing takes away the free text but not the tab's word, under which db shows because it has
  // exited.
  await expect.element(search).toHaveValue('is:stopped');
  await expect.element(row('db')).toBeVisible();
});

test('shows how each container is, of many how many are, and leads to them', async () => {
  await browserPage.viewport(1000, 700);
  // few has ten containers and many has eleven, which is the step from a dot for each container to
  // a dot for each state with its count.
  publish(
    ['few', 'degraded', 'Exited', ...Array<string>(9).fill('running')],
    ['many', 'degraded', 'odd', 'exited', ...Array<string>(9).fill('running')],
  );
  const screen = await render(PodListScreen);
  // The colon picks labels such as c0: Exited or Odd: 1 and passes over other images in the row.
  const dots = (name: string) =>
    screen
      .getByRole('row', { name, exact: true })
      .getByRole('img', { name: /: / })
      .elements()
      .map(dot => dot.getAttribute('aria-label'));
  await expect.poll(() => dots('few')).toHaveLength(10);
  // Running containers come first although the exited one is c0, so the last two of the ten are c9
  // and c0.
  expect(dots('few').slice(8)).toEqual(['c9: Running', 'c0: Exited']);
  expect(dots('many')).toEqual(['Running: 9', 'Exited: 1', 'Odd: 1']);

  await screen.getByRole('img', { name: 'Odd: 1' }).click();
  expect(get(router).url).toBe('/containers/?filter=many-012');
});

test('the first pod runs on an engine that has pods, and none is left when it fails', async () => {
  const steps: unknown[] = [];
  page.answer({
    findSilentEngines: async () => [],
    listPods: async () => [],
    listContainers: async () => [],
    pullImage: async ({ name }) => void steps.push(['pull', name]),
    // Both engines have the image, yet the container has to run where the pod is, on
    // docker.machine.
    listImages: async () =>
      ['docker.default', 'docker.machine'].map(engineId =>
        JSON.parse(JSON.stringify({ engineId, RepoTags: [HELLO_IMAGE] })),
      ),
    createPod: async ({ name, provider }) => {
      steps.push(['create', name, provider?.name]);
      return { Id: 'id', engineId: 'docker.machine' };
    },
    createAndStartContainer: async (engineId, { pod }) => {
      steps.push(['run', engineId, pod]);
      // The pod exists by now, so this failure has to lead to its removal, which frees the name
      // my-first-pod.
      throw new Error('no space left');
    },
    removePod: async (engineId, id) => {
      steps.push(['remove', engineId, id]);
      return {};
    },
    showMessageBox: async () => ({ response: 'Dismiss' }),
  });
  const screen = await render(PodListScreen);
  await screen.getByRole('button', { name: 'Start your first pod' }).click();
  // The message box opens after the pod is removed, so once it has been called the steps are
  // complete.
  await expect
    .poll(() => vi.mocked(window.showMessageBox).mock.calls[0]?.[0])
    .toMatchObject({
      title: 'Run Pod Failed',
      message: 'no space left',
    });
  expect(steps).toEqual([
    ['pull', 'machine'],
    ['create', 'my-first-pod', 'machine'],
    ['run', 'docker.machine', 'my-first-pod'],
    ['remove', 'docker.machine', 'id'],
  ]);
});
