/*
 * Sends message box requests through the fake page and checks the dialog that appears, where its
 * focus goes and what is answered. An answer consists of the request's id, the index of the button
 * and, for a dropdown, the index of its entry. The later tests cover what happens between
 * requests: one lying over another, and input that was meant for what was there before. Timers are
 * faked just where a delay has to pass.
 */
import '../testing/fakePage.ts';
import '../page.css';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { page } from '../testing/fakePage.ts';
import MessageBoxDialog from './MessageBoxDialog.svelte';

beforeEach(() => {
  page.answer({ sendShowMessageBoxOnSelect: async () => {}, getUrlProtocol: async () => '' });
});

test('shows a request and answers with the index in the list of the one who asked', async () => {
  const screen = await render(MessageBoxDialog);
  // The message is read as Markdown: the asterisks make web bold, and the escaped bracket remains
  // text instead of starting a tag. The detail keeps its asterisks.
  page.send('showMessageBox:open', {
    id: 4,
    title: 'Delete Container?',
    message: 'Delete **web** and \\<img src=x>?',
    detail: '*as it is*',
    type: 'danger',
    buttons: ['Delete', 'Cancel'],
  });
  const dialog = screen.getByRole('dialog', { name: 'Delete Container?' });
  await expect
    .element(dialog.getByLabelText('Dialog Message'))
    .toHaveTextContent('Delete web and <img src=x>?');
  await expect.element(dialog.getByLabelText('Dialog Details')).toHaveTextContent('*as it is*');
  // A request of the type danger starts on Cancel, although Delete comes first; the untyped ones
  // below start on their first button.
  await expect.element(dialog.getByRole('button', { name: 'Cancel' })).toHaveFocus();

  await dialog.getByRole('button', { name: 'Delete' }).click();
  await expect.element(dialog).not.toBeInTheDocument();
  expect(window.sendShowMessageBoxOnSelect).toHaveBeenCalledExactlyOnceWith(4, 0, undefined);
});

test('an entry of a dropdown button is answered with both positions', async () => {
  const screen = await render(MessageBoxDialog);
  const later = {
    type: 'dropdownButton' as const,
    heading: 'Remind me later',
    buttons: ['Tomorrow', 'Next week'],
  };
  page.send('showMessageBox:open', { id: 5, title: 'Update', message: '', buttons: ['Update', later] });
  const dropdown = screen.getByRole('group', { name: 'Remind me later' });
  await dropdown.getByRole('button').click();
  await dropdown.getByRole('button', { name: 'Next week' }).click();
  // The dropdown is the second button, index 1, and Next week is its second entry, also index 1.
  expect(window.sendShowMessageBoxOnSelect).toHaveBeenCalledExactlyOnceWith(5, 1, 1);
});

test('a newer request lies over the one before, and takes the focus', async () => {
  const screen = await render(MessageBoxDialog);
  page.send('showMessageBox:open', { id: 6, title: 'First', message: '', buttons: ['Yes', 'Cancel'] });
  await expect.element(screen.getByRole('button', { name: 'Yes' })).toHaveFocus();
  page.send('showMessageBox:open', { id: 7, title: 'Second', message: '', buttons: ['Keep', 'Hide'] });
  await expect.element(screen.getByRole('button', { name: 'Keep' })).toHaveFocus();
  await screen.getByRole('button', { name: 'Hide' }).click();
  // The first request was still open beneath, and gets the focus back when the one above is
  // answered.
  await expect.element(screen.getByRole('button', { name: 'Yes' })).toHaveFocus();
  // Escape is answered as the Cancel button, with index 1 for request 6.
  await userEvent.keyboard('{Escape}');
  await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument();
  expect(window.sendShowMessageBoxOnSelect).toHaveBeenNthCalledWith(1, 7, 1, undefined);
  expect(window.sendShowMessageBoxOnSelect).toHaveBeenNthCalledWith(2, 6, 1, undefined);
});

// The words of each case also choose its setup, through the calls of includes below. Rewording a
// case can turn its setup off unnoticed.
test.each(['that has waited for another one', 'that follows an answer', 'that comes while the user types'])(
  'a question %s takes neither the click nor the keys that were meant for what was there',
  async reason => {
    const field = document.createElement('input');
    document.body.append(field);
    onTestFinished(() => field.remove());
    const hasWaited = reason.includes('waited');
    if (reason.includes('types')) field.focus();
    const screen = await render(MessageBoxDialog);
    // Time for these functions stands still until the test advances it, so the early input below
    // falls into the delay however slowly the test runs.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] });
    onTestFinished(() => void vi.useRealTimers());
    if (reason.includes('answer')) {
      page.send('showMessageBox:open', { id: 7, title: 'Delete?', message: '', buttons: ['Delete'] });
      await screen.getByRole('button', { name: 'Delete' }).click();
      // Forgets the answer to request 7, so that the checks below concern request 8 alone.
      vi.mocked(window.sendShowMessageBoxOnSelect).mockClear();
    }
    page.send('showMessageBox:open', {
      id: 8,
      title: 'Update?',
      message: '',
      buttons: ['Yes', 'No'],
      hasWaited,
    });
    const yes = screen.getByRole('button', { name: 'Yes' });
    // The button has the focus already, so the keys do reach it and have to be ignored there.
    await expect.element(yes).toHaveFocus();
    yes.element().dispatchEvent(new MouseEvent('click', { bubbles: true }));
    // The blank between the two names is a press of Space, which would press a focused button just
    // as Enter does.
    await userEvent.keyboard('{Enter} {Escape}');
    expect(window.sendShowMessageBoxOnSelect).not.toHaveBeenCalled();
    vi.advanceTimersByTime(500);
    await yes.click();
    // A single call after the delay shows that the early input was discarded, not kept for later.
    expect(window.sendShowMessageBoxOnSelect).toHaveBeenCalledExactlyOnceWith(8, 0, undefined);
  },
);

test('a long message can be read by the keys', async () => {
  const screen = await render(MessageBoxDialog);
  // The blank lines make each line a paragraph of its own, which makes the message far taller than
  // the dialog.
  const message = Array.from({ length: 200 }, (_, line) => `Line ${line}`).join('\n\n');
  page.send('showMessageBox:open', { id: 9, title: 'Failed', message, detail: 'The end' });
  // The request names no buttons, and the dialog offers Dismiss by itself.
  await expect.element(screen.getByRole('button', { name: 'Dismiss' })).toHaveFocus();
  await expect
    .element(screen.getByRole('dialog'))
    .toHaveAccessibleDescription(/^Line 0 .* Line 199 The end$/);
  // The position of the first line stands for the scroll offset: it decreases as the message
  // scrolls down.
  const top = () => screen.getByText('Line 0').element().getBoundingClientRect().top;
  const start = top();
  await userEvent.keyboard('{PageDown}');
  await expect.poll(top).toBeLessThan(start - 100);
  const read = top();
  // Going back from the button must lead to a place where the arrow key scrolls on.
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}{ArrowDown}');
  await expect.element(screen.getByRole('button', { name: 'Dismiss' })).not.toHaveFocus();
  await expect.poll(top).toBeLessThan(read);
});
