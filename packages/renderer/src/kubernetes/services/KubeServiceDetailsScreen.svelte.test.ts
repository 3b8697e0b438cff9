/*
 * Checks that the address of a forwarded port fits into the summary of a service when the window
 * is only 310 pixels wide. The service comes from a fake cluster and the forward from a faked
 * bridge call, while the page is opened by the router with the app's styles, since the layout is
 * what counts.
 */
import '../../testing/fakePage.ts';
import '../../page.css';
import { get } from 'svelte/store';
import { expect, test } from 'vitest';
import { page as browserPage } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { router } from '../../navigation/Router.ts';
import { FakeCluster } from '../../testing/fakeCluster.ts';
import { page } from '../../testing/fakePage.ts';
import RouteTableFrame from '../../testing/RouteTableFrame.svelte';
import { kubernetesScope } from '../context/kubernetesScope.ts';

test('a narrow window shows all of the address of a forwarded port', async () => {
  await browserPage.viewport(310, 700);
  const cluster = new FakeCluster();
  const annotations = { 'kubectl.kubernetes.io/last-applied-configuration': '{}' };
  cluster.set('services', { metadata: { name: 'web', annotations }, ...{ spec: { ports: [{ port: 80 }] } } });
  const forward = { localPort: 50_000, remotePort: 80 };
  const forwards = [{ id: '1', kind: 'service', name: 'web', namespace: 'default', forward } as const];
  page.answer({ getKubernetesPortForwards: async () => forwards.slice() });
  // Waits until the store has the cluster's scope, so that the page doesn't open before there is a
  // context.
  await expect.poll(() => get(kubernetesScope)).toEqual(cluster.scope);
  router.goto('/kubernetes/services/web/default/summary');
  const screen = await render(RouteTableFrame);
  const address = screen.getByText('http://localhost:50000');
  await expect.element(address).toBeVisible();
  const summary = address.element().closest('.overflow-auto');
  // Content that sticks out sideways makes scrollWidth larger than clientWidth, so equal widths
  // mean that nobody has to scroll for the end of the address.
  expect(summary?.scrollWidth).toBe(summary?.clientWidth);
});
