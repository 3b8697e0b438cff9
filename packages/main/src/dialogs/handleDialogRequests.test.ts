/*
 * Sends requests the way the page does and checks the two ways in which a user's choice comes
 * back. For file dialogs the reply is empty, and the choice arrives as a message that carries the
 * page's own response id. For a message box the first request stays pending until a second one
 * brings the chosen button.
 */
import { fileDialogs } from '@velkor-desktop/core-api/bridge/fileDialogs';
import { messageBox } from '@velkor-desktop/core-api/bridge/messageBox';
import { Uri } from '@velkor-desktop/core-api/uri';
import { RecordingShell } from '@velkor-desktop/shell/testing/RecordingShell';
import { RecordingApiSender } from '@velkor-desktop/testing/RecordingApiSender';
import { expect, test } from 'vitest';
import { PageRequests } from '../ipc/PageRequests.ts';
import { createTestHost } from '../testing/createTestHost.ts';
import { CustomPickRegistry } from './CustomPickRegistry.ts';
import { DialogRegistry } from './DialogRegistry.ts';
import { handleDialogRequests } from './handleDialogRequests.ts';
import { InputQuickPickRegistry } from './InputQuickPickRegistry.ts';
import { MessageBox } from './MessageBox.ts';

test('the page asks for dialogs: what the user chose follows in its own message, or its own request', async () => {
  const shell = new RecordingShell();
  const window = shell.windows.create({});
  const page = window.webContents;
  const apiSender = new RecordingApiSender();
  const dialogRegistry = new DialogRegistry({ promise: Promise.resolve(window) }, shell, createTestHost());
  dialogRegistry.init();
  // The window is handed over as a promise, so this gives code that waits for it a turn to go on.
  await Promise.resolve();
  handleDialogRequests(new PageRequests(shell.messages, () => true), {
    messageBox: new MessageBox(apiSender),
    inputQuickPickRegistry: new InputQuickPickRegistry(apiSender),
    customPickRegistry: new CustomPickRegistry(apiSender),
    dialogRegistry,
  });

  // Only the save dialog is given an answer; the open dialog below therefore reports undefined.
  shell.dialogs.saveAnswer = { canceled: false, filePath: '/logs.zip' };
  expect(await shell.messages.invoke(page, fileDialogs.channel('saveDialog'), '7', {})).toEqual({});
  expect(await shell.messages.invoke(page, fileDialogs.channel('openDialog'), '8')).toEqual({});
  expect(page.sent).toEqual([
    ['dialog:open-save-dialog-response', '7', Uri.file('/logs.zip')],
    ['dialog:open-save-dialog-response', '8', undefined],
  ]);

  // Not awaited here: it can't settle before the next request answers it, so the test would hang.
  const answer = shell.messages.invoke(page, messageBox.channel('showMessageBox'), {
    title: 'Delete',
    message: 'Sure?',
    buttons: ['Yes', 'No'],
  });
  // Id 1 is the first box of this new MessageBox, and index 0 its 'Yes'.
  await shell.messages.invoke(page, messageBox.channel('sendShowMessageBoxOnSelect'), 1, 0);
  expect(await answer).toEqual({ result: { response: 'Yes' } });
});
