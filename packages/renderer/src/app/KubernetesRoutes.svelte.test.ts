/*
 * Opens the address of a pod before any context is known, as happens after a reload, and follows
 * what the routes draw once a context arrives.
 */
import '../testing/fakePage.ts';
import { get } from 'svelte/store';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { kubernetesContexts } from '../kubernetes/context/kubernetesContexts.ts';
import { history, lastPage } from '../navigation/pageTrail.ts';
import { router } from '../navigation/Router.ts';
import { page } from '../testing/fakePage.ts';
import RouteTableFrame from '../testing/RouteTableFrame.svelte';

vi.mock('../navigation/LazyScreen.svelte', () => import('../testing/ScreenProbe.svelte'));

test('after a reload, the page of an object still leads back to its list', async () => {
  page.answer({ telemetryPage: async () => {} });
  history.set([{ name: 'Pods', path: '/kubernetes/pods' }]);
  router.goto('/kubernetes/pods/web/default/logs');
  const screen = await render(RouteTableFrame);
  await expect.poll(() => screen.container.textContent).toContain('KubernetesDashboardScreen');
  kubernetesContexts.set([{ name: 'kind', cluster: 'kind', user: 'me', currentContext: true }]);
  await expect.poll(() => screen.container.textContent).toContain('KubePodDetailsScreen');
  expect(get(lastPage).path).toBe('/kubernetes/pods');
});
