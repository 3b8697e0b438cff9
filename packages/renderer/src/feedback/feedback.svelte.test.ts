/*
 * Drives the feedback dialog and the help menu in a browser, with the main process replaced by the
 * answers given to `page`. Defaults are set before each test; a test then overrides the answers
 * that matter to it, often halfway through, to make a call fail first and succeed on the second
 * try. Both components open on a message, which `page.send` delivers.
 */
import '../testing/fakePage.ts';
import '../page.css';
import { ActionKind } from '@velkor-desktop/core-api/index';
import { beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { page } from '../testing/fakePage.ts';
import FeedbackForm from './FeedbackForm.svelte';
import HelpMenuPanel from './HelpMenuPanel.svelte';

const links = {
  bug: 'https://github.com/acme/bugs',
  feature: 'https://github.com/acme/features',
  issues: '',
};

beforeEach(() => {
  page.answer({
    getGitHubFeedbackLinks: async () => links,
    getFeedbackLinks: async () => ({ Forum: 'https://forum.example.com' }),
    getTelemetryMessages: async () => ({ acceptMessage: '' }),
    getAppRepository: async () => 'https://GitHub.com/acme/app',
    getFeedbackMessages: async () => ({
      experienceLabel: 'How?',
      thankYouMessage: 'Thanks',
      gitHubStarsMessage: 'Stars',
    }),
    // By default a question is answered with `Cancel`, which keeps the dialog open; a test that
    // wants to lose its input has to say so.
    showMessageBox: async () => ({ response: 'Cancel' }),
    telemetryTrack: async () => {},
    openExternal: async () => {},
    executeCommand: async () => undefined,
  });
});

async function open() {
  const screen = await render(FeedbackForm);
  // Waits until the form has mounted and asked for its links, as a message sent earlier might find
  // nobody listening.
  await vi.waitFor(() => expect(window.getGitHubFeedbackLinks).toHaveBeenCalled());
  page.send('display-feedback');
  const dialog = screen.getByRole('dialog', { name: 'Share your feedback' });
  // Keys go to the focused element, so a test that presses Escape depends on this.
  await expect.element(dialog).toHaveFocus();
  // The category is a drop-down: its button opens the list, and the entry is a button as well.
  const choose = async (to: string): Promise<void> => {
    await screen.getByRole('button', { name: /^Category/ }).click();
    await screen.getByRole('button', { name: to }).click();
  };
  return { screen, dialog, choose };
}

test('a bad rating asks for details, and what fails to be sent stays with the reason', async () => {
  const { screen, dialog } = await open();
  const send = screen.getByRole('button', { name: 'Send feedback' });
  await expect.element(send).toBeDisabled();
  await screen.getByRole('button', { name: 'very-sad-smiley' }).click();
  // Two characters don't count as details, so sending stays disabled until a contact is given
  // below.
  await screen.getByRole('textbox', { name: /^Tell us why/ }).fill('no');
  await expect.element(screen.getByText(/^Please share contact info or details/)).toBeVisible();
  await expect.element(send).toBeDisabled();
  await screen.getByRole('textbox', { name: /email/ }).fill('a@b.c');

  page.answer({
    sendFeedback: async () => {
      throw new Error('Check the connection');
    },
  });
  await send.click();
  await expect.element(screen.getByText('Check the connection')).toBeVisible();
  // A failure is told inside the dialog and not in a message box.
  expect(window.showMessageBox).not.toHaveBeenCalled();

  page.answer({ sendFeedback: async () => {} });
  // Sends again without filling in anything: the input has survived the failure.
  await send.click();
  await expect.element(dialog).not.toBeInTheDocument();
  // The category was never chosen, so `developers` is the preselected one, and the saddest smiley
  // stands for 1.
  expect(window.sendFeedback).toHaveBeenLastCalledWith({
    category: 'developers',
    rating: 1,
    comment: 'no',
    contact: 'a@b.c',
  });
  // One message box in all: the thanks. The filled-in form closes after sending without asking
  // whether to drop its content.
  expect(window.showMessageBox).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ title: 'Feedback Submitted', message: 'Thanks' }),
  );
});

test('asks before it loses what was typed', async () => {
  const { screen, dialog } = await open();
  // Nothing has been typed yet, so the dialog closes without a question.
  await userEvent.keyboard('{Escape}');
  await expect.element(dialog).not.toBeInTheDocument();
  expect(window.showMessageBox).not.toHaveBeenCalled();

  page.send('display-feedback');
  const comment = screen.getByRole('textbox', { name: /^Tell us why/ });
  await comment.fill('typed');
  // With text in the form the button asks first, and the default answer keeps both dialog and
  // text.
  await screen.getByRole('button', { name: 'Cancel' }).click();
  await vi.waitFor(() => expect(window.showMessageBox).toHaveBeenCalledOnce());
  await expect.element(comment).toHaveValue('typed');

  page.answer({ showMessageBox: async () => ({ response: 'Close' }) });
  // The other way to close asks too; now the answer lets the text go.
  await screen.getByRole('button', { name: 'Close' }).click();
  await expect.element(dialog).not.toBeInTheDocument();
});

test('prepares an issue, and keeps it when GitHub cannot be opened', async () => {
  const { screen, dialog, choose } = await open();
  await choose('🚀 Feature request');
  await expect.element(screen.getByText('Please enter feature name and description')).toBeVisible();
  await screen.getByRole('textbox', { name: 'Issue Title' }).fill('Broken');
  // Changes the category after the title was typed. The title must outlast it, as `Broken` is
  // expected in the bug that is sent.
  await choose('🪲 Bug');
  await expect.element(screen.getByText('Please enter bug description')).toBeVisible();
  await screen.getByRole('textbox', { name: 'Issue Description' }).fill('It broke');
  // The box starts out checked, so this click excludes the extensions, while the system
  // information stays included.
  await screen.getByRole('checkbox', { name: 'Include enabled extensions' }).click();

  page.answer({
    previewOnGitHub: async () => {
      throw new Error('no browser');
    },
  });
  await screen.getByRole('button', { name: 'Preview on GitHub' }).click();
  // The dialog stays open with the reason, so that the next click can submit the same issue.
  await expect.element(screen.getByText(/no browser/)).toBeVisible();

  page.answer({ previewOnGitHub: async () => {} });
  await screen.getByRole('button', { name: 'Preview on GitHub' }).click();
  await expect.element(dialog).not.toBeInTheDocument();
  expect(window.previewOnGitHub).toHaveBeenLastCalledWith({
    category: 'bug',
    title: 'Broken',
    description: 'It broke',
    includeSystemInfo: true,
    includeExtensionInfo: false,
  });
  // Telemetry learns the category, but neither title nor description.
  expect(window.telemetryTrack).toHaveBeenLastCalledWith('feedback.FormSubmitted', {
    feedbackCategory: 'bug',
  });
});

test('a product without an issue tracker offers its other links', async () => {
  // Empty addresses stand for a missing tracker; the links under the other category come from
  // `getFeedbackLinks`.
  page.answer({ getGitHubFeedbackLinks: async () => ({ bug: '', feature: '', issues: '' }) });
  const { screen, choose } = await open();
  await choose('❓ Other');
  // The accessible name is the key `Forum` followed by `link`.
  await screen.getByRole('link', { name: 'Forum link' }).click();
  expect(window.openExternal).toHaveBeenCalledWith('https://forum.example.com');
});

test('the help menu opens links and runs commands', async () => {
  // Shared by the three items, which cover one that is disabled and has no action, a link and a
  // command.
  const item = { icon: 'fas fa-cube', enabled: true };
  const screen = await render(HelpMenuPanel, {
    items: [
      { ...item, title: 'Community', enabled: false },
      { ...item, title: 'Site', action: { kind: ActionKind.LINK, parameter: 'https://example.com' } },
      { ...item, title: 'Feedback', action: { kind: ActionKind.COMMAND, parameter: 'feedback' } },
    ],
  });
  const menu = screen.getByTitle('Help Menu Items');
  page.send('toggle-help-menu');
  // The menu takes the focus when it opens, which is what lets Escape reach it.
  await expect.element(menu).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await expect.element(menu).not.toBeInTheDocument();

  page.send('toggle-help-menu');
  // `force` skips the wait for the button to become enabled, which would never end for this one.
  // The menu has to stay open.
  await menu.getByRole('button', { name: 'Community' }).click({ force: true });
  await expect.element(menu).toBeVisible();
  await menu.getByRole('button', { name: 'Site' }).click();
  await expect.element(menu).not.toBeInTheDocument();
  expect(window.openExternal).toHaveBeenCalledWith('https://example.com');

  // Choosing an item has closed the menu, so it is opened anew for the next one.
  page.send('toggle-help-menu');
  await menu.getByRole('button', { name: 'Feedback' }).click();
  expect(window.executeCommand).toHaveBeenCalledExactlyOnceWith('feedback');
});
