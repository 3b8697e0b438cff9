/*
 * Tests the custom picks through their registry, with a recording sender that shows what the page
 * would get. The tests play both sides: the extension, which sets fields and listens, and the
 * page, which answers by id. Each test gets a new registry, so ids start at 1 again.
 */
import { RecordingApiSender } from '@velkor-desktop/testing/RecordingApiSender';
import { beforeEach, expect, test, vi } from 'vitest';
import { CustomPickRegistry } from './CustomPickRegistry.ts';

let apiSender: RecordingApiSender;
let registry: CustomPickRegistry;

beforeEach(() => {
  apiSender = new RecordingApiSender();
  registry = new CustomPickRegistry(apiSender);
});

test('shows the fields as they are then, and brings the answers to the right pick', () => {
  // Takes id 1 and fails the test if the answer meant for pick 2 reaches it.
  registry.createCustomPick().onDidConfirmSelection(() => expect.fail('the other pick was answered'));
  const pick = registry.createCustomPick();
  const heard = vi.fn();
  pick.onDidConfirmSelection(indexes => heard('confirmed', indexes));
  pick.onDidHide(() => heard('hidden'));
  pick.title = 'Model';
  pick.items = [{ title: 'Small' }, { title: 'Large' }];
  pick.show();
  expect(apiSender.dataOf('showCustomPick:add')).toEqual([
    { id: 2, title: 'Model', items: pick.items, canSelectMany: false, hideItemSections: false },
  ]);

  registry.onConfirmSelection(2, [1]);
  registry.onClose(2);
  // The first close disposed the pick and removed it from the registry, so this one finds nothing
  // and 'hidden' is heard once.
  registry.onClose(2);
  expect(heard.mock.calls).toEqual([['confirmed', [1]], ['hidden']]);
});

test('a disposed pick hears nothing more', () => {
  const heard = vi.fn();
  // Three ways to end a pick without hiding it. The same registry serves all rounds, so it has to
  // go on working after its own `dispose`.
  for (const dispose of [
    (id: number) => registry.removeEntry(id),
    () => registry.dispose(),
    (_id: number, pick: { dispose(): void }) => pick.dispose(),
  ]) {
    const pick = registry.createCustomPick();
    pick.onDidHide(heard);
    dispose(pick.id, pick);
    registry.onClose(pick.id);
  }
  expect(heard).not.toHaveBeenCalled();
});

test('an open pick can be shown anew, and one that its extension hides makes room for the next', () => {
  const [first, second] = [registry.createCustomPick(), registry.createCustomPick()];
  first.show();
  second.show();
  first.title = 'Model';
  first.show();
  // The second pick is still waiting and hasn't been sent, while the open one is sent again with
  // its new title.
  expect(apiSender.dataOf('showCustomPick:add')).toMatchObject([{ id: 1 }, { id: 1, title: 'Model' }]);
  first.hide();
  // Skips the two messages checked above. The order matters: the first pick is cancelled before
  // the second appears, marked as having waited.
  expect(apiSender.sent.slice(2)).toMatchObject([
    { name: 'showCustomPick:cancel', data: [1] },
    { name: 'showCustomPick:add', data: [{ id: 2, hasWaited: true }] },
  ]);
});
