/*
 * Drives the form that turns containers into a pod, from the filled podCreationHolder to the calls
 * on the faked window. The order behind it is: inspect the containers, create the pod, copy the
 * containers into it, stop the originals, start the pod. One test goes through to the pods list,
 * one fails at a copy, and one has no engine that could take a pod.
 */
import '../testing/fakePage.ts';
import { get } from 'svelte/store';
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { router } from '../navigation/Router.ts';
import { providerInfos } from '../stores/providerInfos.ts';
import { page } from '../testing/fakePage.ts';
import { containerConnectionInfo, providerInfo } from '../testing/providerRecords.ts';
import PodFromContainersScreen from './PodFromContainersScreen.svelte';
import { podCreationHolder } from './podCreationHolder.ts';

const machine = { name: 'machine', endpoint: { socketPath: '/run/velkor.sock' } };

const container = (name: string, PublicPort: number) => ({
  id: `${name}-id`,
  name,
  engineId: 'docker.default',
  ports: [{ PrivatePort: 80, PublicPort, Type: 'tcp' }],
});

test('makes a pod of containers, also of those that are gone once they stop', async () => {
  const velkor = containerConnectionInfo({ ...machine, type: 'velkor' });
  // The default connection comes first but can't take pods, so machine has to be picked. The last
  // test has the default connection alone and gets no pod.
  providerInfos.set([providerInfo({ containerConnections: [containerConnectionInfo(), velkor] })]);
  podCreationHolder.set({
    name: 'my-pod',
    containers: [
      container('lasting', 8080),
      container('temporary', 8081),
      { id: 'namesake-id', name: 'lasting', engineId: 'docker.other', ports: [] },
    ],
  });

  // Holds the containers that the engines still have. Stopping temporary takes it out, and copying
  // an absent container fails, so a stop ahead of the copy would break the test.
  const present = new Set(['lasting-id', 'temporary-id', 'namesake-id']);
  const copies: object[] = [];
  page.answer({
    getContainerInspect: vi.fn(async (_engineId, id) => {
      // The namesake gets 8081 as well, so unticking that port leaves 8080 as the one mapping.
      const HostPort = id === 'lasting-id' ? '8080' : '8081';
      const HostConfig = {
        AutoRemove: id === 'temporary-id',
        PortBindings: { '80/tcp': [{ HostIp: '', HostPort }] },
      };
      // JSON.parse returns any, which lets a record with HostConfig alone pass for a whole inspect
      // result.
      return JSON.parse(JSON.stringify({ HostConfig }));
    }),
    createPod: async () => ({ Id: 'pod-id', engineId: 'docker.machine' }),
    // Two of the three containers refuse to stop, and the pod has to start all the same, as their
    // copies exist by then.
    stopContainer: async (_engineId, id) => {
      if (id === 'temporary-id') present.delete(id);
      else throw new Error('does not stop');
    },
    replicateVelkorContainer: async ({ id }, { engineId }, overrides) => {
      if (!present.has(id)) throw new Error(`no such container: ${id}`);
      copies.push({ id, engineId, ...overrides });
      return { Id: 'copy' };
    },
    startPod: async () => ({}),
  });
  const screen = await render(PodFromContainersScreen);
  // Both listen on port 80 inside, which clashes in a pod although their public ports 8080 and
  // 8081 differ.
  await expect.element(screen.getByText('Containers lasting and temporary use same port 80')).toBeVisible();
  await expect.element(screen.getByText(/^Their engine then deletes temporary,/)).toBeVisible();
  await userEvent.fill(screen.getByLabelText('Pod name'), 'renamed');
  await screen.getByRole('checkbox', { name: 'Port 8081' }).click();
  await screen.getByRole('button', { name: 'Create pod' }).click();

  // The calls below are checked without polling, so the wait for the route has to come first.
  await expect.poll(() => get(router).path).toBe('/pods/');
  expect(vi.mocked(window.createPod).mock.calls).toEqual([
    [{ name: 'renamed', provider: machine, portmappings: [expect.objectContaining({ host_port: 8080 })] }],
  ]);
  const pod = { engineId: 'docker.machine', pod: 'pod-id' };
  // The second container named lasting gets the suffix -2, since one namesake stands before it in
  // the list.
  expect(copies).toEqual([
    { id: 'lasting-id', name: 'lasting-podified', ...pod },
    { id: 'temporary-id', name: 'temporary-podified', ...pod },
    { id: 'namesake-id', name: 'lasting-podified-2', ...pod },
  ]);
  expect(vi.mocked(window.startPod).mock.calls).toEqual([['docker.machine', 'pod-id']]);

  // The holder outlives the component, so leaving the form has to empty it.
  await screen.unmount();
  expect(get(podCreationHolder)).toBeUndefined();
});

test('stops nothing for a pod that lacks a copy, and leaves its name free', async () => {
  const velkor = containerConnectionInfo({ ...machine, type: 'velkor' });
  providerInfos.set([providerInfo({ containerConnections: [velkor] })]);
  podCreationHolder.set({ name: 'my-pod', containers: [container('web', 8080), container('db', 5432)] });
  page.answer({
    getContainerInspect: async () => JSON.parse('{"HostConfig":{}}'),
    createPod: async () => ({ Id: 'pod-id', engineId: 'docker.machine' }),
    replicateVelkorContainer: async ({ id }) => {
      // web is copied before db, so the pod already has one of its two containers when the failure
      // comes, and has to be removed with it.
      if (id === 'db-id') throw new Error('no such image');
      return { Id: 'copy' };
    },
    removePod: async () => ({}),
  });
  const screen = await render(PodFromContainersScreen);
  await screen.getByRole('button', { name: 'Create pod' }).click();
  await expect.element(screen.getByText('no such image')).toBeVisible();
  expect(vi.mocked(window.removePod).mock.calls).toEqual([['docker.machine', 'pod-id']]);
  expect(window.stopContainer).not.toHaveBeenCalled();
});

test('says why there is no pod, and stops nothing for it', async () => {
  providerInfos.set([providerInfo({ containerConnections: [containerConnectionInfo()] })]);
  podCreationHolder.set({ name: 'my-pod', containers: [container('web', 8080)] });
  const screen = await render(PodFromContainersScreen);
  await screen.getByRole('button', { name: 'Create pod' }).click();
  await expect
    .element(screen.getByText('no provider selected: pods need a running Velkor engine'))
    .toBeVisible();
  expect(window.stopContainer).not.toHaveBeenCalled();
});
