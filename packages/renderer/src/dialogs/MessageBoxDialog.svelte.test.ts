/*
 * Checks that the dialog shows a request and that the one who asked gets one answer, however the
 * dialog ends. A test sends `showMessageBox:open` with an id, acts on the dialog, and reads the
 * recorded answer: the id, the button's index and, for a dropdown, the index of the entry.
 */
import '../testing/fakePage.ts';
import { beforeEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { page } from '../testing/fakePage.ts';
import MessageBoxDialog from './MessageBoxDialog.svelte';

beforeEach(() => {
  page.answer({ sendShowMessageBoxOnSelect: async () => {}, getUrlProtocol: async () => '' });
});

test('shows a request and answers with the index in the list of the one who asked', async () => {
  const screen = await render(MessageBoxDialog);
  // The message is read as Markdown: the stars vanish, and the escaped tag stays text. The detail
  // is shown as it is.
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
  // In a dialog of the type 'danger' the focus is on 'Cancel', not on the first button as in the
  // requests without a type below.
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
  // The first 1 is the place of the dropdown after 'Update', the second that of 'Next week' in it.
  expect(window.sendShowMessageBoxOnSelect).toHaveBeenCalledExactlyOnceWith(5, 1, 1);
});

test('a newer request answers the one before as dismissed and takes the focus', async () => {
  const screen = await render(MessageBoxDialog);
  page.send('showMessageBox:open', { id: 6, title: 'First', message: '', buttons: ['Yes', 'Cancel'] });
  await expect.element(screen.getByRole('button', { name: 'Yes' })).toHaveFocus();
  page.send('showMessageBox:open', { id: 7, title: 'Second', message: '', buttons: ['Keep', 'Hide'] });
  await expect.element(screen.getByRole('button', { name: 'Keep' })).toHaveFocus();
  expect(screen.getByRole('dialog').all()).toHaveLength(1);
  await userEvent.keyboard('{Escape}');
  await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument();
  // 'First' has a 'Cancel' at index 1, which stands for its dismissal. 'Second' has none, so
  // Escape answers with undefined.
  expect(window.sendShowMessageBoxOnSelect).toHaveBeenNthCalledWith(1, 6, 1, undefined);
  expect(window.sendShowMessageBoxOnSelect).toHaveBeenNthCalledWith(2, 7, undefined, undefined);
});

test('who asked gets an answer when the page is loaded again', async () => {
  const screen = await render(MessageBoxDialog);
  page.send('showMessageBox:open', { id: 8, title: 'Delete?', message: '', buttons: ['Delete', 'Cancel'] });
  await expect.element(screen.getByRole('dialog')).toBeVisible();
  // The answer is expected right after the event, without a poll, because a page that goes away
  // has no time for later work.
  window.dispatchEvent(new Event('beforeunload'));
  expect(window.sendShowMessageBoxOnSelect).toHaveBeenCalledExactlyOnceWith(8, 1, undefined);
});
