/*
 * Checks the way from an object to its page: the namespace is switched first if need be, then the
 * route is opened, and a failure is told in a message box. The window's calls are answered by the
 * tests, which record what was called and in which order.
 */
import '../testing/fakePage.ts';
import { get } from 'svelte/store';
import { expect, test } from 'vitest';
import { FakeCluster } from '../testing/fakeCluster.ts';
import { page } from '../testing/fakePage.ts';
import { kubernetesScope } from './context/kubernetesScope.ts';
import { openKubernetesPage } from './openKubernetesPage.ts';

test('tells why an object can not be shown', async () => {
  page.answer({
    // The failure comes as a value, not as a rejection, so it has to be looked for in the result.
    navigateToRoute: async () => ({ error: { message: 'the extension has stopped' } }),
    showMessageBox: async () => ({ response: 'Dismiss' }),
  });
  await openKubernetesPage({ kind: 'Pod', name: 'web', namespace: 'default' });
  expect(window.navigateToRoute).toHaveBeenCalledWith('kubernetes', {
    kind: 'Pod',
    name: 'web',
    namespace: 'default',
  });
  expect(window.showMessageBox).toHaveBeenCalledWith(
    expect.objectContaining({ title: 'Unable to show Pod web', message: 'the extension has stopped' }),
  );
});

test('makes the namespace of the object the current one, where its page finds it', async () => {
  new FakeCluster();
  // Waits for the current scope, against which the object's namespace is compared.
  await expect.poll(() => get(kubernetesScope)?.namespace).toBe('default');
  const steps: string[] = [];
  page.answer({
    kubernetesSetCurrentNamespace: async namespace => {
      // The delay makes the order visible: a page opened without waiting for the switch would put
      // 'shown' before 'prod'.
      await new Promise(resolve => setTimeout(resolve, 10));
      steps.push(namespace);
    },
    navigateToRoute: async () => {
      steps.push('shown');
      return { result: undefined };
    },
    showMessageBox: async () => ({ response: 'Dismiss' }),
  });
  await openKubernetesPage({ kind: 'Pod', name: 'web', namespace: 'default', contextName: 'kind' });
  // The current context may have one of the same name.
  await openKubernetesPage({ kind: 'Pod', name: 'web', namespace: 'prod', contextName: 'other' });
  await openKubernetesPage({ kind: 'Node', name: 'node-1' });
  await openKubernetesPage({ kind: 'Pod', name: 'web', namespace: 'prod' });
  // The first pod is already in the current namespace and the node has none, so both are shown
  // without a switch. The pod of the context 'other' leaves no step at all. The last one switches
  // to 'prod' and is then shown.
  expect(steps).toEqual(['shown', 'shown', 'prod', 'shown']);
});
