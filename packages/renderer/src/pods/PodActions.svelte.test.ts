/*
 * Renders the action buttons of a pod in a browser and checks what a click asks of the faked
 * window calls. page.answer sets what those calls return, the stores containersInfos and podsInfos
 * are filled by hand, and results are polled because a click starts asynchronous work. The fake
 * page is imported first so that it is set up before the modules under test load.
 */
import '../testing/fakePage.ts';
import type { ContainerInfo } from '@velkor-desktop/core-api/container-info';
import { get } from 'svelte/store';
import { beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { ContainerUtils } from '../containers/ContainerUtils.ts';
import { containersInfos } from '../containers/containersInfos.ts';
import { page } from '../testing/fakePage.ts';
import { sampleContainer } from '../testing/sampleContainer.ts';
import PodActions from './PodActions.svelte';
import { PodUtils } from './PodUtils.ts';
import { podsInfos } from './podsInfos.ts';

const containerUtils = new ContainerUtils();
const container = (Id: string, Status = 'running') => ({ Id, Names: Id, Status });
const port = (PublicPort: number) => ({ PrivatePort: 80, PublicPort, Type: 'tcp' });

beforeEach(() => {
  page.answer({ getContributedMenus: async () => [] });
});

// The pod's status is DEGRADED in each case, so it is the containers' statuses that decide. Two
// exited containers and a paused one give unpausePod and then startPod, once each and in that
// order. Paused with a capital counts like paused.
test.each([
  [
    ['exited', 'Exited', 'paused'],
    ['unpausePod', 'startPod'],
  ],
  [['running', 'Paused'], ['unpausePod']],
  [['exited'], ['startPod']],
  [['created'], ['startPod']],
])('a pod with containers that are %s is started by %s', async (statuses, expected) => {
  const calls: string[] = [];
  page.answer({
    unpausePod: async () => void calls.push('unpausePod'),
    startPod: async () => void calls.push('startPod'),
  });
  const containers = statuses.map((status, index) => container(`${index}`, status));
  const pod = { id: 'p', name: 'pod', engineId: 'e', status: 'DEGRADED', containers };
  const screen = await render(PodActions, { pod, detailed: true });
  await screen.getByRole('button', { name: 'Start Pod' }).click();
  await expect.poll(() => calls).toEqual(expected);
});

test('why an extension’s action failed shows until the next one', async () => {
  page.answer({
    getContributedMenus: async () => [{ command: 'sample.scan', title: 'Scan' }],
    executeCommand: () => Promise.reject(new Error('boom')),
  });
  const pod = new PodUtils().getPodInfoUI({
    ...{ Id: 'p', Name: 'pod', Status: 'Running', Created: '', Containers: [] },
    ...{ engineId: 'velkor', engineName: 'Velkor', kind: 'velkor' },
  });
  // The outcome of the action is read from the record in podsInfos, so the pod has to be in the
  // store and not just in the component's props.
  podsInfos.set([pod]);
  const screen = await render(PodActions, { pod, detailed: true });
  await screen.getByRole('button', { name: 'Scan' }).click();
  await expect.poll(() => get(podsInfos)[0]?.actionError).toContain('boom');
  // The second run succeeds, which has to empty actionError instead of leaving boom there.
  page.answer({ executeCommand: async () => undefined });
  await screen.getByRole('button', { name: 'Scan' }).click();
  await expect.poll(() => get(podsInfos)[0]?.actionError).toBe('');
});

test('the published ports of a pod are offered once each, and only its own', async () => {
  const publish = (...infos: Partial<ContainerInfo>[]) =>
    containersInfos.set(infos.map(info => containerUtils.getContainerInfoUI(sampleContainer(info))));
  // No container is known at first, so there is no port to open and the button is disabled.
  publish();
  page.answer({ openExternal: async () => {} });
  const pod = {
    id: 'p',
    name: 'pod',
    engineId: 'e',
    status: 'RUNNING',
    containers: [container('a'), container('b')],
  };
  const screen = await render(PodActions, { pod, detailed: true });
  await expect.element(screen.getByRole('button', { name: 'Open Exposed Port' })).toBeDisabled();
  // Container a publishes 8080 twice, which must give one button. The UDP port 5353 is not
  // offered, and neither is 1234, which belongs to a container outside the pod.
  publish(
    { Id: 'a', Ports: [port(8080), port(8080)] },
    { Id: 'b', Ports: [port(9090), { ...port(5353), Type: 'udp' }] },
    { Ports: [port(1234)] },
  );
  // Asking for an enabled button makes the click wait until the newly published ports have reached
  // the component.
  await screen.getByRole('button', { name: 'Open Exposed Port', disabled: false }).click();
  await expect.element(screen.getByRole('button', { name: 'Open 8080' })).toBeVisible();
  await screen.getByRole('button', { name: 'Open 9090' }).click();
  expect(vi.mocked(window.openExternal).mock.calls).toEqual([['http://localhost:9090']]);
  for (const name of ['Open 1234', 'Open 5353']) {
    expect(screen.getByRole('button', { name }).elements()).toHaveLength(0);
  }
});
