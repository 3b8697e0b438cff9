/*
 * Checks that menu entries reach the command palette only when the shell can choose them, and that
 * running such a command chooses the right entry. The two rows differ only in whether menus.choose
 * exists.
 */
import { RecordingShell } from '@velkor-desktop/shell/testing/RecordingShell';
import { RecordingApiSender } from '@velkor-desktop/testing/RecordingApiSender';
import { expect, test, vi } from 'vitest';
import { CommandRegistry } from '../commands/CommandRegistry.ts';
import { product } from '../product/product.ts';
import { ApplicationMenuCommands } from './ApplicationMenuCommands.ts';

test.each([
  { menuBar: 'no menu bar', choose: vi.fn(), title: 'View: Zoom In' },
  { menuBar: 'a menu bar', choose: undefined, title: undefined },
])('with $menuBar the palette offers $title', async ({ choose, title }) => {
  const { menus } = new RecordingShell();
  // Has to happen before init, which looks at the menus once.
  Object.assign(menus, { choose });
  const registry = new CommandRegistry(new RecordingApiSender(), { track: () => {} }, product);
  new ApplicationMenuCommands({ menus }, registry).init();
  const offered = registry.getCommandPaletteCommands();
  expect(offered.find(entry => entry.title?.endsWith('Zoom In'))?.title).toBe(title);
  // Without a field to undo in, it would do nothing.
  expect(offered.filter(entry => entry.title?.includes('Undo'))).toEqual([]);
  if (!choose) return;
  // The id comes from the labels: View and Zoom In give menu.view.zoom-in.
  await registry.executeCommand('menu.view.zoom-in');
  expect(choose).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ label: 'Zoom In' }));
});
