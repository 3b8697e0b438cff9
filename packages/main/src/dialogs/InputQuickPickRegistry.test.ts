/*
 * Checks how a question for a text, or for a choice from a list, goes out to the page and how its
 * answer settles the promise that the extension holds. The tests play the page: they look up what
 * was sent in the recording sender and pass answers to the registry by id. Ids start at 1 in each
 * test, since a new registry is built before it, and both kinds of question draw on the same
 * counter.
 */
import { CancellationTokenSource } from '@velkor-desktop/core-api/events/CancellationTokenSource';
import { RecordingApiSender } from '@velkor-desktop/testing/RecordingApiSender';
import { beforeEach, expect, test, vi } from 'vitest';
import { InputQuickPickRegistry } from './InputQuickPickRegistry.ts';

const fruits = ['apple', 'banana', 'cherry'];
let apiSender: RecordingApiSender;
let registry: InputQuickPickRegistry;

beforeEach(() => {
  apiSender = new RecordingApiSender();
  registry = new InputQuickPickRegistry(apiSender);
});

test('an input box gives the text that its extension finds valid', async () => {
  const validateInput = vi.fn((text: string) => (text ? undefined : 'A name is needed'));
  const text = registry.showInputBox({ title: 'Name', validateInput });
  // The function itself is not sent; the page only learns from the flag that there is one to call
  // by id.
  expect(apiSender.dataOf('showInputBox:add')).toEqual([{ id: 1, title: 'Name', validate: true }]);
  expect(await registry.validate(1, '')).toBe('A name is needed');
  registry.onInputBoxValueEntered(1, 'web');
  expect(await text).toBe('web');
  // The same text failed while the box was open. Once answered, id 1 is no longer found, so there
  // is no validator to ask.
  expect(await registry.validate(1, '')).toBeUndefined();

  const failing = registry.showInputBox();
  registry.onInputBoxValueEntered(2, undefined, 'no keyboard');
  await expect(failing).rejects.toThrow('no keyboard');
});

test('each box is cancelled by its own token, and no more once it is answered', async () => {
  const source = new CancellationTokenSource();
  const answered = registry.showInputBox({}, source.token);
  const cancelled = registry.showInputBox({}, source.token);
  const other = registry.showInputBox({}, new CancellationTokenSource().token);
  // Box 1 is open while 2 and 3 wait. This answer brings up 2, so the shared token then finds 1
  // settled and withdraws 2 alone, after which 3 comes up.
  registry.onInputBoxValueEntered(1, 'done');
  await answered;
  source.cancel();
  await expect(cancelled).rejects.toThrow('Input has been cancelled');
  expect(apiSender.dataOf('showInputBox:cancel')).toEqual([2]);
  registry.onInputBoxValueEntered(3, 'still here');
  expect(await other).toBe('still here');
});

test.each([
  { indexes: [2], chosen: 'cherry' },
  { indexes: undefined, chosen: undefined },
  { indexes: [2, 0], canPickMany: true, chosen: ['cherry', 'apple'] },
  { indexes: [], canPickMany: true, chosen: [] },
])('choosing $indexes gives $chosen', async ({ indexes, canPickMany, chosen }) => {
  // Without canPickMany the caller gets a single item. With it, the order of the indexes is kept:
  // [2, 0] gives cherry before apple.
  const pick = registry.showQuickPick(fruits, { canPickMany });
  registry.onQuickPickValuesSelected(1, indexes);
  expect(await pick).toEqual(chosen);
});

test('a choice of nothing fails where there must be one', async () => {
  const pick = registry.showQuickPick(fruits);
  // An empty array is an answer without an item, unlike undefined, which is a dismissal and would
  // resolve.
  registry.onQuickPickValuesSelected(1, []);
  await expect(pick).rejects.toThrow('no item');
});

test('tells the extension which item is highlighted, until the pick is answered', async () => {
  const onDidSelectItem = vi.fn();
  const pick = registry.showQuickPick(fruits, { onDidSelectItem });
  expect(apiSender.dataOf('showQuickPick:add')).toEqual([{ id: 1, items: fruits, onSelectCallback: true }]);
  registry.onDidSelectQuickPickItem(1, 1);
  registry.onQuickPickValuesSelected(1, [0]);
  await pick;
  // The pick has left the queue, so this highlight reaches nobody and only index 1, the banana, is
  // recorded.
  registry.onDidSelectQuickPickItem(1, 2);
  expect(onDidSelectItem.mock.calls).toEqual([['banana']]);
});

test('a list that takes time is shown when it is there, under the id that was next when it was asked for', async () => {
  const items = Promise.withResolvers<string[]>();
  const pick = registry.showQuickPick(items.promise);
  // Takes id 2 while the list is still pending, which shows that the pick had already reserved id
  // 1.
  registry.showInputBox();
  expect(apiSender.dataOf('showQuickPick:add')).toEqual([]);
  items.resolve(fruits);
  await vi.waitFor(() => expect(apiSender.dataOf('showQuickPick:add')).toMatchObject([{ id: 1 }]));
  registry.onQuickPickValuesSelected(1, [1]);
  expect(await pick).toBe('banana');
});

test('a pick can be cancelled before its list is there, and is then never shown', async () => {
  const source = new CancellationTokenSource();
  const items = Promise.withResolvers<string[]>();
  const pick = registry.showQuickPick(items.promise, {}, source.token);
  source.cancel();
  await expect(pick).rejects.toThrow('QuickPick has been cancelled');
  items.resolve(fruits);
  await items.promise;
  // Not even a cancel message goes out, since the page never heard of this pick.
  expect(apiSender.sent).toEqual([]);
});

test('a list that waits for another is never shown once it is withdrawn, and a text is asked for over the list', async () => {
  const source = new CancellationTokenSource();
  const open = registry.showQuickPick(fruits, { title: 'First' });
  const withdrawn = registry.showQuickPick(fruits, { title: 'Second' }, source.token);
  const last = registry.showQuickPick(fruits, { title: 'Third' });
  // Gets id 4 and is shown at once, because texts have a queue of their own that the open list
  // doesn't block.
  const text = registry.showInputBox({ title: 'Name' });
  source.cancel();
  await expect(withdrawn).rejects.toThrow('QuickPick has been cancelled');
  registry.onInputBoxValueEntered(4, 'web');
  expect(await text).toBe('web');
  registry.onQuickPickValuesSelected(1, [0]);
  expect(await open).toBe('apple');
  expect(apiSender.dataOf('showQuickPick:add')).toMatchObject([{ title: 'First' }, { title: 'Third' }]);

  // A reload dismisses the open question, here the third, which resolves with undefined.
  apiSender.reloadPage();
  expect(await last).toBeUndefined();
});
