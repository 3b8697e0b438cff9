/*
 * Renders the whole dashboard against a fake cluster and checks its three faces: cards with
 * counts, offers for getting a cluster when there is no context, and a way to the settings when
 * none of the contexts is current. Each test first sets what the page answers, then refreshes the
 * cluster, and renders last, so that the screen meets the data of its own test.
 */
import '../../testing/fakePage.ts';
import '../../page.css';
import { get } from 'svelte/store';
import { beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { catalogExtensionInfos } from '../../extensions/catalog/catalogExtensionInfos.ts';
import { router } from '../../navigation/Router.ts';
import { providerInfos } from '../../stores/providerInfos.ts';
import { catalogExtension } from '../../testing/extensionRecords.ts';
import { FakeCluster } from '../../testing/fakeCluster.ts';
import { page } from '../../testing/fakePage.ts';
import { providerInfo } from '../../testing/providerRecords.ts';
import KubernetesDashboardScreen from './KubernetesDashboardScreen.svelte';

let cluster: FakeCluster;

beforeEach(() => {
  cluster = new FakeCluster();
  page.answer({ telemetryTrack: async () => {}, navigateToRoute: async () => ({ result: undefined }) });
});

test('a card counts what the user may see and the cluster has told, and leads to the list in any case', async () => {
  const permission = (resourceName: string, permitted: boolean) => ({
    ...{ contextName: 'kind', attrs: {} },
    ...{ resourceName, permitted },
  });
  // The entries of `other` must not leak into the cards: ConfigMaps stay at 3, not 12, and Jobs
  // have no count at all. The 0 for services is a count that was told, unlike a missing one.
  const counts = [
    { contextName: 'kind', resourceName: 'configmaps', count: 3 },
    { contextName: 'other', resourceName: 'configmaps', count: 9 },
    { contextName: 'kind', resourceName: 'services', count: 0 },
    { contextName: 'other', resourceName: 'jobs', count: 9 },
  ];
  page.answer({
    kubernetesGetContextsPermissions: async () => [permission('pods', false), permission('secrets', false)],
    kubernetesGetResourcesCount: async () => counts,
  });
  cluster.refresh();
  const screen = await render(KubernetesDashboardScreen);
  // Waiting for this count first matters, because the other cards are read once below, without a
  // retry.
  await expect.element(screen.getByLabelText('ConfigMaps & Secrets count')).toHaveTextContent('3');
  await expect.element(screen.getByRole('button', { name: 'ConfigMaps & Secrets Total 3' })).toBeVisible();
  const shown = ['Pods', 'Services', 'Jobs'].map(type => screen.getByLabelText(`${type} count`).element());
  // Pods are forbidden and jobs untold, so both show a dash, while the known 0 of the services is
  // shown as such.
  expect(shown.map(({ textContent }) => textContent.trim())).toEqual(['-', '0', '-']);
  await screen.getByRole('button', { name: /^Pods/ }).click();
  // The card leads to its list even though the user may not see pods.
  expect(vi.mocked(window.navigateToRoute).mock.calls).toEqual([['kubernetes', { kind: 'Pod' }]]);
});

test('without a context it offers what can bring a cluster', async () => {
  page.answer({ kubernetesGetDetailedContexts: async () => [] });
  cluster.refresh();
  // Just the second provider can create a Kubernetes connection, so a single "Create new" button
  // is expected.
  providerInfos.set([
    providerInfo(),
    providerInfo({ internalId: '1', name: 'Kind', kubernetesProviderConnectionCreation: true }),
  ]);
  // The keyword `provider` is what sets `minikube` apart from `viewer`, which must not be offered.
  catalogExtensionInfos.set([
    catalogExtension('minikube', { keywords: ['provider'] }),
    catalogExtension('viewer'),
  ]);
  const screen = await render(KubernetesDashboardScreen);
  await expect.element(screen.getByRole('heading', { name: 'Kind' })).toBeVisible();
  expect(screen.getByRole('button', { name: 'Create new' }).elements()).toHaveLength(1);
  await expect.element(screen.getByText('minikube', { exact: true })).toBeVisible();
  // Checked after `minikube` has appeared, since before the offers are rendered this would hold
  // for the wrong reason.
  expect(screen.getByText('viewer').elements()).toHaveLength(0);
});

test('where no context is the current one, it leads to those that there are', async () => {
  // A context that exists without being current calls for a choice, not for the offers of the test
  // above.
  const context = { name: 'kind', cluster: 'kind', user: 'kind', currentContext: false };
  page.answer({ kubernetesGetDetailedContexts: async () => [context] });
  cluster.refresh();
  const screen = await render(KubernetesDashboardScreen);
  await screen.getByRole('button', { name: 'Choose a context' }).click();
  expect(get(router).path).toBe('/preferences/kubernetes-contexts');
});
