import '../testing/fakePage.ts';
import '../page.css';
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { providerInfos } from '../stores/providerInfos.ts';
import { page } from '../testing/fakePage.ts';
import { providerInfo } from '../testing/providerRecords.ts';
import StatusBarPinMenu from './StatusBarPinMenu.svelte';

test('pins and unpins providers until Escape or a click beside it closes the menu', async () => {
  const pinned = new Set(['velkor']);
  const publish = (): void => page.send('statusbar:pin:update', []);
  page.answer({
    getStatusBarPinOptions: async () =>
      ['docker', 'velkor'].map(value => ({ value, label: value, pinned: pinned.has(value) })),
    pinStatusBar: async id => {
      pinned.add(id);
      publish();
    },
    unpinStatusBar: async id => {
      pinned.delete(id);
      publish();
    },
  });
  providerInfos.set([
    providerInfo({}),
    providerInfo({ id: 'velkor', internalId: '1', name: 'Velkor' }),
    providerInfo({ id: 'kind', internalId: '2', name: 'Kind' }),
  ]);
  publish();
  const screen = await render(StatusBarPinMenu);
  const menu = screen.getByTitle('Pin Menu');
  const marked = (): (string | null)[] =>
    menu
      .getByRole('button', { pressed: true })
      .elements()
      .map(({ ariaLabel }) => ariaLabel);

  page.send('statusbar:toggle-pin-menu');
  await expect.poll(marked).toEqual(['Velkor']);
  expect(menu.getByRole('button').elements()).toHaveLength(2);
  await menu.getByRole('button', { name: 'Docker' }).click();
  await expect.poll(marked).toEqual(['Docker', 'Velkor']);
  await menu.getByRole('button', { name: 'Velkor' }).click();
  await expect.poll(marked).toEqual(['Docker']);

  await userEvent.keyboard('{Escape}');
  await expect.element(menu).not.toBeInTheDocument();
  page.send('statusbar:toggle-pin-menu');
  await expect.element(menu).toHaveFocus();
  document.body.click();
  await expect.element(menu).not.toBeInTheDocument();
  expect(vi.mocked(window.pinStatusBar)).toHaveBeenCalledOnce();
});
