/*
 * Tests how a port is forwarded from a workload's details, how the list shows and removes
 * forwarded ports, and how it leads to the pod behind one. The faked bridge keeps the forwards in
 * one variable. Creating and deleting go through publish, which replaces the variable and sends
 * the update event, so the components learn of a change in the same way as from the real bridge.
 */
import '../../testing/fakePage.ts';
import type { ForwardConfig } from '@velkor-desktop/core-api/port-forward';
import { beforeEach, expect, test, vi } from 'vitest';
import { page as browserPage } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { FakeCluster } from '../../testing/fakeCluster.ts';
import { page } from '../../testing/fakePage.ts';
import type { KubernetesRow } from '../KubernetesRow.ts';
import KubePortsSection from './KubePortsSection.svelte';
import PortForwardListScreen from './PortForwardListScreen.svelte';

const scope = { contextName: 'kind', namespace: 'shop' };
const workload: KubernetesRow = {
  kind: 'Pod',
  uid: '1',
  name: 'web',
  namespace: 'shop',
  status: 'RUNNING',
  scope,
};
/**
 * The same number with two protocols: the test expects a single button for forwarding, so UDP gets
 * none.
 */
const ports = [
  { value: 80, displayValue: 'http:80/TCP' },
  { value: 80, protocol: 'UDP', displayValue: '80/UDP' },
];

let forwards: ForwardConfig[];

const publish = (changed: ForwardConfig[]): void => {
  // Set before the event is sent, because the store may load the list again through
  // getKubernetesPortForwards, which reads this variable.
  forwards = changed;
  page.send('kubernetes-port-forwards-update', changed);
};

beforeEach(() => {
  forwards = [];
  page.answer({
    getKubernetesPortForwards: async () => forwards,
    // One more than what was asked for, so the 50001 expected below shows that the search began at
    // 50000 and that its result is used.
    getFreePort: async start => Number(start) + 1,
    createKubernetesPortForward: async config => {
      const created = { ...config, id: String(forwards.length) };
      publish([...forwards, created]);
      return created;
    },
    deleteKubernetesPortForward: async ({ id }) => publish(forwards.filter(forward => forward.id !== id)),
    getConfigurationValue: async () => undefined,
    // Acts as a user who presses the first button of a dialog, which is how the deletion in the
    // list gets confirmed.
    showMessageBox: async ({ buttons }) => ({ response: String(buttons?.[0]) }),
  });
  // The store belongs to its module and outlives a test; this event makes it load again, now from
  // the empty list.
  page.send('extensions-started');
  window.dispatchEvent(new Event('extensions-already-started'));
});

test('a port is forwarded where its workload was shown, and what went wrong is told', async () => {
  const screen = await render(KubePortsSection, { workload, ports });
  const forward = screen.getByRole('button', { name: 'Forward...' });
  expect(forward.elements()).toHaveLength(1);
  // Fails only once, so the second click on the same button gets the normal answer.
  vi.mocked(window.createKubernetesPortForward).mockRejectedValueOnce(new Error('port not available'));
  await forward.click();
  await expect.element(screen.getByText(/port not available/)).toBeVisible();

  await forward.click();
  await expect.element(screen.getByText('http://localhost:50001')).toBeVisible();
  // The kind is in lower case here, unlike in the row, and the scope comes from the workload.
  expect(vi.mocked(window.createKubernetesPortForward).mock.lastCall).toEqual([
    { kind: 'pod', name: 'web', namespace: 'shop', forward: { localPort: 50_001, remotePort: 80 } },
    scope,
  ]);
  // The message of the failed attempt has to go once another one succeeds.
  expect(screen.getByText(/port not available/).elements()).toHaveLength(0);
  // An existing forward can break later; its error then arrives with an update.
  publish(forwards.map(config => ({ ...config, error: 'connection refused' })));
  await expect.element(screen.getByText('connection refused')).toBeVisible();
  // Adds a twin that differs only in id and namespace. Removing has to hit the one in "shop" and
  // leave "b", and the locator for "Remove" relies on there being just one such button.
  publish([...forwards, ...forwards.map(other => ({ ...other, id: 'b', namespace: 'other' }))]);
  await screen.getByRole('button', { name: 'Remove' }).click();
  await expect.element(forward).toBeVisible();
  expect(forwards.map(({ id }) => id)).toEqual(['b']);
});

test('the list sorts ports as numbers, and removes what the user confirms', async () => {
  // In a narrow window the ports give way.
  await browserPage.viewport(1000, 700);
  const screen = await render(PortForwardListScreen);
  await expect.element(screen.getByText('No port forwarding configured')).toBeVisible();
  const create = (name: string, localPort: number): ForwardConfig => ({
    ...{ id: name, name, namespace: 'shop', kind: 'deployment' },
    forward: { localPort, remotePort: 80 },
  });
  // Chosen so that the order tells: as text "50000" comes before "9000", as numbers it comes
  // after.
  publish([{ ...create('a', 50_000), error: 'nothing listens there' }, create('b', 9000)]);
  await screen.getByRole('columnheader', { name: 'Local Port' }).click();
  // Leaves out the first row, which holds the headers.
  const rows = () =>
    screen
      .getByRole('row')
      .elements()
      .slice(1)
      .map(row => row.getAttribute('aria-label'));
  await expect.poll(rows).toEqual(['b', 'a']);
  await expect.element(screen.getByRole('row', { name: 'a' }).getByTitle('DEGRADED')).toBeVisible();
  await screen.getByRole('img', { name: 'Error' }).hover();
  await expect.element(screen.getByText('nothing listens there')).toBeVisible();
  await screen.getByRole('row', { name: 'a' }).getByRole('button', { name: 'Delete forwarded port' }).click();
  await expect.poll(rows).toEqual(['b']);
});

test('the pod behind a port is shown, or why it can not be', async () => {
  // Makes "kind" the current context and "shop" the current namespace, against which the forwards
  // below are compared.
  new FakeCluster(scope);
  page.answer({
    navigateToRoute: async () => ({ result: undefined }),
    kubernetesSetCurrentNamespace: async () => {},
    kubernetesReadNamespacedPod: async name => {
      if (name !== 'old') return {};
      throw new Error('not found');
    },
  });
  const screen = await render(PortForwardListScreen);
  // One pod that can be shown at once, one that can't be read, and one in another namespace.
  const forwarded = [
    { name: 'web', namespace: 'shop' },
    { name: 'old', namespace: 'shop' },
    { name: 'far', namespace: 'other' },
  ];
  publish(
    forwarded.map(pod => ({ ...pod, id: pod.name, kind: 'pod', forward: { localPort: 1, remotePort: 80 } })),
  );
  for (const { name } of forwarded) {
    await screen.getByRole('row', { name }).getByTitle('Open pod details').click();
  }
  // Only "old" may cause a message, and it must not keep the pod after it from being opened.
  const messages = () => vi.mocked(window.showMessageBox).mock.calls.map(([{ message }]) => message);
  await expect
    .poll(messages)
    .toEqual(['Cannot find corresponding pod for name old in namespace shop: not found']);
  await expect
    .poll(() => vi.mocked(window.navigateToRoute).mock.calls)
    .toEqual([
      ['kubernetes', { kind: 'Pod', name: 'web', namespace: 'shop' }],
      ['kubernetes', { kind: 'Pod', name: 'far', namespace: 'other' }],
    ]);
  // The pods in "shop" need no switch; "far" does, before its page can show it.
  expect(window.kubernetesSetCurrentNamespace).toHaveBeenCalledExactlyOnceWith('other');
});
