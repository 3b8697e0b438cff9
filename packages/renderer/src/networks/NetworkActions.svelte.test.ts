/*
 * Renders the actions of one network in a browser and checks two ways through them: changing the
 * DNS servers by keyboard, where the first attempt fails, and running an action that an extension
 * contributes. The fake page answers the window's functions, so each test decides what the engine
 * or the command says.
 */
import '../testing/fakePage.ts';
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { page } from '../testing/fakePage.ts';
import NetworkActions from './NetworkActions.svelte';
import type { NetworkInfoUI } from './NetworkInfoUI.ts';

const object: NetworkInfoUI = {
  ...{ id: 'n1', shortId: 'n1', name: 'web', driver: 'bridge', created: '', status: 'UNUSED' },
  ...{ containers: [], ipv6_enabled: false, labels: {}, options: {} },
  ...{ engineId: 'velkor.main', engineName: 'main', engineType: 'velkor' },
};

test('the DNS servers of a network are changed with the keyboard alone, also after a failure', async () => {
  const updateNetwork = vi.fn().mockRejectedValueOnce(new Error('no address')).mockResolvedValue(undefined);
  page.answer({ getContributedMenus: async () => [], updateNetwork });
  const screen = await render(NetworkActions, { object });
  screen.getByRole('button', { name: 'Update Network' }).element().focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(screen.getByRole('dialog')).toBeVisible();
  // Nothing is clicked first, so the keys arrive only if the dialog puts the focus into its field.
  // The two spaces must not yield an empty server between the addresses.
  await userEvent.keyboard('9.9.9.9  1.1.1.1{Enter}');
  await expect.element(screen.getByText('no address')).toBeVisible();
  // Enter alone tries again: the dialog must have kept the text and the focus after the failure.
  await userEvent.keyboard('{Enter}');
  await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument();
  expect(updateNetwork).toHaveBeenLastCalledWith('velkor.main', 'n1', ['9.9.9.9', '1.1.1.1'], []);
});

test('an action of an extension is offered where its clause holds, and tells of its failure', async () => {
  const menu = { command: 'trace', title: 'Trace', when: 'networkItem:driver == bridge' };
  page.answer({
    getContributedMenus: async () => [menu],
    executeCommand: () => Promise.reject(new Error('no trace')),
    showMessageBox: async () => ({}),
  });
  const screen = await render(NetworkActions, { object });
  const buttons = screen.getByRole('button');
  // The contributed menus arrive asynchronously, hence the polling. The last of the three buttons
  // leads to the extension's action.
  await expect.poll(() => buttons.elements()).toHaveLength(3);
  await buttons.last().click();
  await screen.getByText('Trace').click();
  await expect.poll(() => vi.mocked(window.showMessageBox).mock.lastCall?.[0].message).toContain('no trace');

  // With the driver `host` the clause `networkItem:driver == bridge` no longer holds, so the third
  // button has to go.
  await screen.rerender({ object: { ...object, driver: 'host' } });
  await expect.poll(() => buttons.elements()).toHaveLength(2);
});
