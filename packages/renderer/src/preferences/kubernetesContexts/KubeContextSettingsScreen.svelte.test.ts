/*
 * Checks the screen of Kubernetes contexts in a rendered page whose calls to the main process are
 * answered by a fake. The contexts live in one shared variable that the answers read anew at each
 * call, so a test can swap them while the screen is open. Before each test they are set afresh,
 * along with healths, permissions and counts that differ from card to card. The tests then click
 * through switching, deleting and editing, and compare both what the cards say and which calls
 * went out.
 */
import '../../testing/fakePage.ts';
import '../../page.css';
import type { KubernetesContext } from '@velkor-desktop/core-api/kubernetes-context';
import { beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { page } from '../../testing/fakePage.ts';
import KubeContextSettingsScreen from './KubeContextSettingsScreen.svelte';

/**
 * Read by the answers when they are called, not when they are set up; assigning a new array is
 * therefore enough to change what the next call returns.
 */
let contexts: KubernetesContext[];

beforeEach(() => {
  // Cluster and context share a name here, and only near is current, so far and new can be
  // switched to.
  contexts = ['near', 'far', 'new'].map(name => ({
    ...{ name, cluster: name, user: 'me', currentContext: name === 'near' },
    clusterInfo: { name, server: `https://${name}.example.com`, skipTLSVerify: false },
  }));
  page.answer({
    kubernetesGetDetailedContexts: async () => contexts,
    // There is no entry for new on purpose: its card has to tell a cluster that nobody has looked
    // at (UNKNOWN) from far, which was tried and failed (ERROR).
    kubernetesGetContextsHealths: async () => [
      { contextName: 'near', checking: false, reachable: true, offline: false },
      { contextName: 'far', checking: false, reachable: false, offline: false, errorMessage: 'no route' },
    ],
    // Deployments are forbidden and have no count below, which is why their card shows "-",
    // whereas pods are permitted and show 7.
    kubernetesGetContextsPermissions: async () => [
      { contextName: 'near', resourceName: 'pods', attrs: {}, permitted: true },
      { contextName: 'near', resourceName: 'deployments', attrs: {}, permitted: false },
    ],
    kubernetesGetResourcesCount: async () => [{ contextName: 'near', resourceName: 'pods', count: 7 }],
    kubernetesGetClusters: async () =>
      contexts.map(({ cluster }) => ({ name: cluster, server: '', skipTLSVerify: false })),
    kubernetesGetUsers: async () => [{ name: 'me' }],
    getConfigurationValue: async () => undefined,
    telemetryTrack: async () => {},
  });
  window.dispatchEvent(new Event('extensions-already-started'));
});

test('each context shows how its cluster is, and what failed', async () => {
  const screen = await render(KubeContextSettingsScreen);
  const card = (name: string) => screen.getByRole('row', { name });
  await expect.element(card('near').getByLabelText('Context Reachable')).toBeVisible();
  await expect.element(card('near').getByLabelText('Context Pods Count')).toHaveTextContent('7');
  await expect.element(card('near').getByLabelText('Context Deployments Count')).toHaveTextContent('-');
  await expect.element(card('far').getByLabelText('Context Unreachable')).toHaveTextContent('ERROR');
  await expect.element(card('new').getByLabelText('Context Unreachable')).toHaveTextContent('UNKNOWN');

  page.answer({
    kubernetesSetContext: async () => {
      throw new Error('The kubeconfig is damaged');
    },
    kubernetesDeleteContext: async () => [],
    // The space and the question mark tie the answer to the name at the end of the question, so
    // only the deletion of new is confirmed; near and far get Cancel.
    showMessageBox: async ({ message }) => ({ response: message.includes(' new?') ? 'Delete' : 'Cancel' }),
  });
  await card('far').getByRole('button', { name: 'Set as Current Context' }).click();
  await expect.element(card('far').getByLabelText('Context Error')).toMatchTextContent(/damaged/);
  await card('near').getByRole('button', { name: 'Delete Context' }).click();
  await card('far').getByRole('button', { name: 'Delete Context' }).click();
  await card('new').getByRole('button', { name: 'Delete Context' }).click();
  // All three deletions were clicked, so a single call with new proves that the other two stopped
  // at Cancel.
  await expect.poll(() => vi.mocked(window.kubernetesDeleteContext).mock.calls).toEqual([['new']]);
  // The failed switch left its message on far; it must be gone by now, although the deletion of
  // far was cancelled.
  await expect.element(card('far').getByLabelText('Context Error')).not.toBeInTheDocument();
});

test('an edited context needs a name of its own', async () => {
  const kubernetesUpdateContext = vi.fn(async () => {});
  page.answer({ kubernetesUpdateContext });
  const screen = await render(KubeContextSettingsScreen);
  await screen.getByRole('row', { name: 'near' }).getByRole('button', { name: 'Edit Context' }).click();
  const save = screen.getByRole('button', { name: 'Save' });
  await expect.element(save).toBeDisabled();
  await screen.getByLabelText('contextName').fill('far');
  await expect.element(screen.getByRole('alert')).toMatchTextContent(/already exists in ~/);
  await expect.element(save).toBeDisabled();
  // Going back to its own name is no clash, even though near is in the list of contexts.
  await screen.getByLabelText('contextName').fill('near');
  await screen.getByLabelText('contextNamespace').fill('shop');
  await save.click();
  // The unchanged name comes twice, then the new namespace, then the cluster, also called near,
  // and the user.
  await expect
    .poll(() => kubernetesUpdateContext.mock.calls)
    .toEqual([['near', 'near', 'shop', 'near', 'me']]);
  await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument();
});

test('a context that another kubeconfig brings under the same name is left as it is', async () => {
  const kubernetesDeleteContext = vi.fn(async () => []);
  const kubernetesUpdateContext = vi.fn(async () => {});
  page.answer({
    kubernetesDeleteContext,
    kubernetesUpdateContext,
    // Swaps the contexts while the question is still open, so that the confirmed far is no longer
    // the one that was asked about. The function is declared further down, which works because
    // this runs only after a click.
    showMessageBox: async () => {
      replaceKubeconfig('me too');
      return { response: 'Delete' };
    },
  });
  const replaceKubeconfig = (user: string) => {
    // Keeps each name and changes only the user, so a comparison by name alone would not notice.
    contexts = contexts.map(context => ({ ...context, user }));
  };
  const screen = await render(KubeContextSettingsScreen);
  const card = screen.getByRole('row', { name: 'far' });
  await card.getByRole('button', { name: 'Delete Context' }).click();
  await expect.element(card.getByLabelText('Context Error')).toMatchTextContent(/another context by now/);

  await card.getByRole('button', { name: 'Edit Context' }).click();
  await screen.getByLabelText('contextNamespace').fill('shop');
  // This time the swap falls between opening the form and saving it.
  replaceKubeconfig('somebody');
  await screen.getByRole('button', { name: 'Save' }).click();
  await expect.element(screen.getByRole('alert').last()).toMatchTextContent(/another context by now/);
  // Checked after both messages have appeared, when a call that was going to be made would have
  // been made.
  expect(kubernetesDeleteContext).not.toHaveBeenCalled();
  expect(kubernetesUpdateContext).not.toHaveBeenCalled();
});
