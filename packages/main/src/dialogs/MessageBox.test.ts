/*
 * Checks which message boxes reach the page, in what order, and what their callers get back.
 * Answers go in through onDidSelectButton with the box's id, counted from 1 in each test. A box
 * normally waits until the one before it has gone; the tests cover reloads, repeated notices and
 * urgent boxes as the cases that bend this.
 */
import type { MessageBoxButton } from '@velkor-desktop/core-api/message-box';
import { RecordingApiSender } from '@velkor-desktop/testing/RecordingApiSender';
import { beforeEach, expect, test } from 'vitest';
import { MessageBox } from './MessageBox.ts';

/**
 * One of each kind, since each gets its label from elsewhere: the string itself, the heading or
 * the label.
 */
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

// In [1, 1] the first number picks the dropdown 'Later' and the second its entry 'Never'. Index -1
// finds no button and so counts as closing the box.
test.each([
  { answer: [0], response: 'Open', chosen: 'Open' },
  { answer: [1, 1], response: 'Later', dropdownIndex: 1, chosen: 'Never' },
  { answer: [2], response: 'Copy', chosen: 'Copy' },
  { answer: [], response: undefined, chosen: undefined },
  { answer: [-1], response: undefined, chosen: undefined },
])('the answer $answer is $chosen', async ({ answer, response, dropdownIndex, chosen }) => {
  const box = messageBox.showMessageBox({ title: 'Update', message: 'Ready', buttons });
  // Several buttons make this a question of its own with id 2, which opens only once box 1 is
  // answered.
  const dialog = messageBox.showDialog('info', 'Update', 'Ready', buttons);
  messageBox.onDidSelectButton(1, ...answer);
  messageBox.onDidSelectButton(2, ...answer);
  expect(apiSender.dataOf('showMessageBox:open')).toMatchObject([
    { id: 1 },
    { id: 2, type: 'info', buttons },
  ]);
  expect(await dialog).toBe(chosen);
  expect(await box).toEqual({ response, dropdownIndex });
});

test('of three errors at once each is seen, also when the page is loaded anew meanwhile', async () => {
  const errors = ['web', 'db', 'cache'].map(name => messageBox.showDialog('error', name, 'Failed', ['OK']));
  const shown = () => apiSender.dataOf('showMessageBox:open');
  expect(shown()).toMatchObject([{ title: 'web', hasWaited: undefined }]);

  // Dismisses only 'web', which was open. 'db' comes up in its place during the reload and must
  // not be dismissed along with it.
  apiSender.reloadPage();
  expect(await errors[0]).toBeUndefined();
  expect(shown().slice(1)).toMatchObject([{ id: 2, title: 'db', hasWaited: true }]);
  messageBox.onDidSelectButton(2, 0);
  expect(await errors[1]).toBe('OK');
  expect(shown().slice(2)).toMatchObject([{ id: 3, title: 'cache', hasWaited: true }]);
  messageBox.onDidSelectButton(3, 0);
  expect(await errors[2]).toBe('OK');
});

test('what is told again before the user has read it is told once, and a question is asked each time', async () => {
  // A single button leaves nothing to choose, so equal calls share one pending answer and use up
  // one id.
  const tell = () => messageBox.showDialog('error', 'Acme', 'Unable to connect', ['OK']);
  const told = [tell(), tell(), tell()];
  messageBox.onDidSelectButton(1, 0);
  expect(await Promise.all(told)).toEqual(['OK', 'OK', 'OK']);
  const ask = () => void messageBox.showDialog('warning', 'Acme', 'Delete web?', ['Delete', 'Cancel']);
  ask();
  ask();
  messageBox.onDidSelectButton(2, 0);
  // Notice 1 has been answered and forgotten, so the same text is told anew, as id 4.
  void tell();
  messageBox.onDidSelectButton(3, 0);
  expect(apiSender.dataOf('showMessageBox:open')).toMatchObject([{ id: 1 }, { id: 2 }, { id: 3 }, { id: 4 }]);
});

test('what the user asks for in an open box comes before those that wait', () => {
  const ask = (title: string, isUrgent?: boolean) =>
    void messageBox.showMessageBox({ title, message: '' }, isUrgent);
  ask('Feedback');
  ask('Update');
  ask('Open link?', true);
  // 'Feedback' is still open beneath, so closing the urgent box doesn't bring up 'Update' yet.
  messageBox.onDidSelectButton(3);
  const titles = () => apiSender.sent.map(({ data }) => Reflect.get(Object(data[0]), 'title'));
  expect(titles()).toEqual(['Feedback', 'Open link?']);
  messageBox.onDidSelectButton(1);
  expect(titles()).toEqual(['Feedback', 'Open link?', 'Update']);
});
