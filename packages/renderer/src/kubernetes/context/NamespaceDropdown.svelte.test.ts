/*
 * Checks that the dropdown, mounted a second time, offers the namespaces it already knows while a
 * new listing is pending, and is disabled once the context is another.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { FakeCluster } from '../../testing/fakeCluster.ts';
import { page } from '../../testing/fakePage.ts';
import NamespaceDropdown from './NamespaceDropdown.svelte';

test('the next page offers the namespaces that are known, while a slow cluster is asked again', async () => {
  const cluster = new FakeCluster();
  const first = await render(NamespaceDropdown);
  await expect.element(first.getByRole('button')).toBeEnabled();
  await first.unmount();

  // This listing never settles, so `prod` below cannot come from it.
  page.answer({ kubernetesListNamespaces: () => new Promise(() => {}) });
  const next = await render(NamespaceDropdown);
  await next.getByRole('button').click();
  await expect.element(next.getByRole('button', { name: 'prod' })).toBeVisible();
  await userEvent.keyboard('{Escape}');
  // Another cluster has others.
  cluster.scope = { contextName: 'other', namespace: 'default' };
  cluster.refresh();
  // The listing still hangs, and names known for the former context must not stand in for its
  // answer.
  await expect.element(next.getByRole('button')).toBeDisabled();
});
