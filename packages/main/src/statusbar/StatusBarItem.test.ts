/*
 * Checks the status bar's registry alone and then together with an item, looking at the entries it
 * holds and the events it sends. The sender only records, so nothing needs a window.
 */
import { StatusBarAlignRight } from '@velkor-desktop/api/constants';
import { RecordingApiSender } from '@velkor-desktop/testing/RecordingApiSender';
import { beforeEach, expect, test } from 'vitest';
import { StatusBarItem } from './StatusBarItem.ts';
import { StatusBarRegistry } from './StatusBarRegistry.ts';

let apiSender: RecordingApiSender;
let registry: StatusBarRegistry;

beforeEach(() => {
  apiSender = new RecordingApiSender();
  // init isn't called, so the application's own links are missing and the tests see just their own
  // entries.
  registry = new StatusBarRegistry(apiSender);
});

test('an entry that stays keeps its place, and one that moves goes to the end', () => {
  registry.setEntry('first', { text: 'one', tooltip: 'a tip', iconClass: { active: 'fa fa-bell' } });
  registry.setEntry('second', { text: 'two' });
  // Replaces all of the entry: the tooltip of the first call is gone. Side and priority are
  // unchanged, so it stays in front of 'second'.
  registry.setEntry('first', { text: 'three' });
  const shown = (): unknown[] =>
    registry.getStatusBarEntries().map(({ priority, entry }) => [priority, entry.text, entry.tooltip]);
  expect(shown()).toEqual([
    [0, 'three', undefined],
    [0, 'two', undefined],
  ]);
  // The priority goes from 0 to 5, so the entry is taken out and added again behind 'second'.
  registry.setEntry('first', { priority: 5, text: 'three' });
  expect(shown()).toEqual([
    [0, 'two', undefined],
    [5, 'three', undefined],
  ]);
});

test('an item is on the bar from show to hide, with all that was set meanwhile', () => {
  const item = new StatusBarItem(registry, StatusBarAlignRight, 5);
  item.text = 'idle';
  item.iconClass = { active: 'sun', inactive: 'moon' };
  // What was set before show is kept in the item and hasn't reached the registry.
  expect(registry.getStatusBarEntries()).toEqual([]);

  item.show();
  item.highlight = true;
  expect(registry.getStatusBarEntries()).toMatchObject([
    {
      alignLeft: false,
      priority: 5,
      entry: {
        text: 'idle',
        activeIconClass: 'sun',
        inactiveIconClass: 'moon',
        enabled: true,
        highlight: true,
      },
    },
  ]);

  item.hide();
  // Changed while hidden: the bar stays empty, and the next show brings the new text.
  item.text = 'busy';
  expect(registry.getStatusBarEntries()).toEqual([]);
  item.show();
  expect(registry.getStatusBarEntries()).toMatchObject([{ entry: { text: 'busy' } }]);

  item.dispose();
  const events = apiSender.dataOf('status-bar-updated').length;
  // The entry is already gone, so disposing again must not send another event.
  item.dispose();
  expect(registry.getStatusBarEntries()).toEqual([]);
  expect(apiSender.dataOf('status-bar-updated')).toHaveLength(events);
});
