import '../testing/fakePage.ts';
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { page } from '../testing/fakePage.ts';
import NetworkActions from './NetworkActions.svelte';
import type { NetworkInfoUI } from './NetworkInfoUI.ts';

test('the DNS servers of a network are changed with the keyboard alone, also after a failure', async () => {
  const updateNetwork = vi.fn().mockRejectedValueOnce(new Error('no address')).mockResolvedValue(undefined);
  page.answer({ getContributedMenus: async () => [], updateNetwork });
  const object: NetworkInfoUI = {
    ...{ id: 'n1', shortId: 'n1', name: 'web', driver: 'bridge', created: '', status: 'UNUSED' },
    ...{ containers: [], ipv6_enabled: false, labels: {}, options: {} },
    ...{ engineId: 'velkor.main', engineName: 'main', engineType: 'velkor' },
  };
  const screen = await render(NetworkActions, { object });
  screen.getByRole('button', { name: 'Update Network' }).element().focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(screen.getByRole('dialog')).toBeVisible();
  await userEvent.keyboard('9.9.9.9  1.1.1.1{Enter}');
  await expect.element(screen.getByText('no address')).toBeVisible();
  await userEvent.keyboard('{Enter}');
  await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument();
  expect(updateNetwork).toHaveBeenLastCalledWith('velkor.main', 'n1', ['9.9.9.9', '1.1.1.1'], []);
});
