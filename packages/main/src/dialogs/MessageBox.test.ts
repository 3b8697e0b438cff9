import type { MessageBoxButton } from '@velkor-desktop/core-api/message-box';
import { RecordingApiSender } from '@velkor-desktop/testing/RecordingApiSender';
import { beforeEach, expect, test } from 'vitest';
import { MessageBox } from './MessageBox.ts';

const buttons: MessageBoxButton[] = [
  'Open',
  { type: 'dropdownButton', heading: 'Later', buttons: ['Tomorrow', 'Never'] },
  { type: 'iconButton', label: 'Copy', icon: 'fa fa-copy' },
];
let apiSender: RecordingApiSender;
let messageBox: MessageBox;

beforeEach(() => {
  apiSender = new RecordingApiSender();
  messageBox = new MessageBox(apiSender);
});

test.each([
  { answer: [0], response: 'Open', chosen: 'Open' },
  { answer: [1, 1], response: 'Later', dropdownIndex: 1, chosen: 'Never' },
  { answer: [2], response: 'Copy', chosen: 'Copy' },
  { answer: [], response: undefined, chosen: undefined },
  { answer: [-1], response: undefined, chosen: undefined },
])('the answer $answer is $chosen', async ({ answer, response, dropdownIndex, chosen }) => {
  const box = messageBox.showMessageBox({ title: 'Update', message: 'Ready', buttons });
  const dialog = messageBox.showDialog('info', 'Update', 'Ready', buttons);
  expect(apiSender.dataOf('showMessageBox:open')).toMatchObject([
    { id: 1 },
    { id: 2, type: 'info', buttons },
  ]);

  messageBox.onDidSelectButton(2, ...answer);
  messageBox.onDidSelectButton(1, ...answer);
  expect(await dialog).toBe(chosen);
  expect(await box).toEqual({ response, dropdownIndex });
});
