/*
 * Checks the sender with a fake page that records what is sent to it. Delivery depends on the
 * page's dom-ready, on the system being ready and, for some events, on startListening. The tests
 * bring these about in different orders and read from the record what got through, and in which
 * order.
 */
import { FakePage } from '@velkor-desktop/shell/testing/FakePage';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { PageApiSender } from './PageApiSender.ts';

beforeEach(() => {
  vi.spyOn(console, 'log').mockImplementation(() => {});
});
afterEach(() => {
  vi.restoreAllMocks();
});

test.each([
  ['the page is ready last', ['system', 'page']],
  ['the system is ready last', ['page', 'system']],
])('holds events until both are ready, and delivers them once and in order: %s', (_case, order) => {
  const page = new FakePage();
  let isSystemReady = false;
  const sender = new PageApiSender(page, () => isSystemReady);
  const heard: unknown[] = [];
  sender.receive('color-updated', () => heard.push('color-updated'));

  sender.send('color-updated');
  sender.send('starting-extensions', 'true');
  // Listeners in the main process hear an event at once, though nothing has reached the page yet,
  // and only the events of the name they asked for.
  expect(heard).toEqual(['color-updated']);
  for (const part of order) {
    if (part === 'system') isSystemReady = true;
    else page.emit('dom-ready');
  }
  // When the system is ready last, nothing tells the sender so. It is this event that sends the
  // two held ones ahead of itself.
  sender.send('extensions-started');

  expect(page.sent).toEqual([
    ['api-sender', 'color-updated'],
    ['api-sender', 'starting-extensions', 'true'],
    ['api-sender', 'extensions-started'],
  ]);
  // What was delivered is no longer held, so another load doesn't repeat it.
  page.emit('dom-ready');
  expect(page.sent).toHaveLength(3);
});

test('a function among the data of an event keeps neither it nor the next one from the page', () => {
  const page = new FakePage();
  const sender = new PageApiSender(page, () => true);
  // Structured cloning refuses functions. The sender has to leave out open and keep the name
  // beside it, or sending would throw and take the following event with it.
  sender.send('context-value-updated', { key: 'engine', value: { name: 'a', open: () => {} } });
  sender.send('extensions-started');
  page.emit('dom-ready');
  expect(page.sent).toEqual([
    ['api-sender', 'context-value-updated', { key: 'engine', value: { name: 'a' } }],
    ['api-sender', 'extensions-started'],
  ]);
});

test('a question waits for the dialogs of the page, also after a reload', () => {
  const page = new FakePage();
  const sender = new PageApiSender(page, () => true);
  const question = { id: 1, title: 'Delete', message: 'Sure?' };
  page.emit('dom-ready');
  sender.send('showMessageBox:open', question);
  sender.send('extensions-started');
  sender.startListening();
  // The question was sent first but arrives second: only events for the frame wait for
  // startListening, and the others pass them.
  expect(page.sent).toEqual([
    ['api-sender', 'extensions-started'],
    ['api-sender', 'showMessageBox:open', question],
  ]);
  const onReload = vi.fn();
  sender.onDidReloadPage(onReload);
  // The frame had been listening, so this load counts as a reload. It also ends the listening,
  // which is why the next question is held.
  page.emit('dom-ready');
  expect(onReload).toHaveBeenCalledTimes(1);
  sender.send('showMessageBox:open', question);
  expect(page.sent).toHaveLength(2);
  // It has shown nothing yet: the question still waits for it.
  page.emit('dom-ready');
  expect(onReload).toHaveBeenCalledTimes(1);
});

test('a page that has loaded already gets its events', () => {
  const page = new FakePage();
  // An address and no loading under way count as ready. No dom-ready is emitted in this test.
  page.url = 'file:///opt/velkor/renderer/index.html';
  new PageApiSender(page, () => true).send('extensions-started');
  expect(page.sent).toHaveLength(1);
});

test('without a page the main process still hears its events', () => {
  const page = new FakePage();
  const sender = new PageApiSender(page, () => true);
  const listener = vi.fn();
  const subscription = sender.receive('extensions-started', listener);
  page.emit('dom-ready');
  // Delivery to a closed page is skipped without an error, and the listeners are still told.
  page.close();
  sender.send('extensions-started');
  expect(listener).toHaveBeenCalledTimes(1);
  subscription.dispose();
  sender.send('extensions-started');
  expect(listener).toHaveBeenCalledTimes(1);
});
