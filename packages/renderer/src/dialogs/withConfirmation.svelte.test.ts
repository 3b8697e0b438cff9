/*
 * Checks what the user is asked before an action, and when the action runs. Window functions are
 * stood in for through page.answer, so each test decides what the message box and the settings
 * reply. withConfirmation returns nothing to wait for: after calling it, the tests poll until the
 * box has answered or the action was called. withBulkConfirmation can be awaited, but only up to
 * the point where it hands over to withConfirmation.
 */
import '../testing/fakePage.ts';
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { page } from '../testing/fakePage.ts';
import { withBulkConfirmation } from './withBulkConfirmation.ts';
import { withConfirmation } from './withConfirmation.ts';

const question = { title: 'Delete Container?', variant: 'delete' } as const;

// Two tests replace console.error; this puts it back even when one of them fails halfway.
afterEach(() => vi.restoreAllMocks());

// The second case has a confirming button that begins with the word on the other one: the response
// is compared as a whole, so "Cancel" is no yes to "Cancel Task". The third gives neither variant
// nor label and falls back to "Continue".
test.each([
  [question, ['Delete', 'Cancel'], 'danger'],
  [{ title: 'Cancel?', buttonLabel: 'Cancel Task' }, ['Cancel Task', 'Cancel'], 'question'],
  [{ title: 'Go on?' }, ['Continue', 'Cancel'], 'question'],
])('%o asks with %o and acts only on the first', async (options, buttons, type) => {
  const action = vi.fn();
  page.answer({ showMessageBox: async () => ({ response: 'Cancel' }) });
  withConfirmation(action, 'delete container *web*', options);
  await vi.waitFor(() => expect(window.showMessageBox).toHaveResolved());
  expect(window.showMessageBox).toHaveBeenCalledWith({
    title: options.title,
    message: 'Are you sure you want to delete container \\*web\\*?',
    buttons,
    type,
  });
  expect(action).not.toHaveBeenCalled();

  // The same mock is used for both rounds, so "exactly once" also covers the refusal before. The
  // empty argument list matters: an argument would tell the action that nobody could be asked.
  page.answer({ showMessageBox: async () => ({ response: buttons[0] }) });
  withConfirmation(action, 'delete container *web*', options);
  await vi.waitFor(() => expect(action).toHaveBeenCalledExactlyOnceWith());
});

test('who clicks twice is asked once, and again after the answer', async () => {
  // Keeps the resolver of every box that was opened. A question stays open until the test answers
  // it, and the length says how often the user was asked.
  const answers: ((answer: { response?: string }) => void)[] = [];
  page.answer({ showMessageBox: () => new Promise(resolve => answers.push(resolve)) });
  const action = vi.fn();
  const button = document.createElement('button');
  document.body.append(button);
  onTestFinished(() => button.remove());
  button.onclick = () => withConfirmation(action, 'delete container web', question);
  await userEvent.dblClick(button);
  // A third try, by keyboard, while the first question is still open.
  button.focus();
  await userEvent.keyboard('{Enter}');
  expect(answers).toHaveLength(1);
  answers[0]?.({ response: 'Delete' });
  await vi.waitFor(() => expect(action).toHaveBeenCalledOnce());
  await userEvent.click(button);
  expect(answers).toHaveLength(2);
  // Ends the second question without a response, so that it isn't left pending when the button is
  // removed.
  answers[1]?.({});
});

test('when nobody could be asked, only an action that looks at the failure is called', async () => {
  const errors = vi.spyOn(console, 'error').mockImplementation(() => {});
  const failure = new Error('the window is gone');
  page.answer({ showMessageBox: () => Promise.reject(failure) });
  const remove = vi.fn();
  const report = vi.fn();
  // The number of parameters decides here: the first function has none, so the failure is only
  // logged, while the second has one and is given the failure. That is why exactly one error is
  // logged.
  withConfirmation(() => remove(), 'delete it', question);
  withConfirmation(reason => report(reason), 'delete the other', question);
  await vi.waitFor(() => expect(report).toHaveBeenCalledExactlyOnceWith(failure));
  expect(remove).not.toHaveBeenCalled();
  expect(errors).toHaveBeenCalledOnce();
});

test('actions on several objects ask only those who want to be asked', async () => {
  const action = vi.fn();
  page.answer({ getConfigurationValue: async () => true, showMessageBox: async () => ({}) });
  await withBulkConfirmation(action, 'delete 3 containers', question);
  await vi.waitFor(() => expect(window.showMessageBox).toHaveResolved());
  expect(action).not.toHaveBeenCalled();

  // Only the setting is answered anew. The single call of showMessageBox counted below is the one
  // from the first half.
  page.answer({ getConfigurationValue: async () => false });
  await withBulkConfirmation(action, 'delete 3 containers', question);
  expect(action).toHaveBeenCalledExactlyOnceWith();
  expect(window.showMessageBox).toHaveBeenCalledOnce();
});

// A setting that can't be read counts neither as "ask" nor as "don't ask": the error is logged and
// the action dropped.
test('an unknown answer to whether to ask deletes nothing', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const action = vi.fn();
  page.answer({ getConfigurationValue: () => Promise.reject(new Error('no answer')) });
  await withBulkConfirmation(action, 'delete 3 containers', question);
  expect(action).not.toHaveBeenCalled();
});
