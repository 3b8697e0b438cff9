/*
 * Runs the default commands through a real `CommandRegistry`, with the sender, the navigation and
 * the opening of links replaced. Both registry and commands are made anew before each test, while
 * the `openExternal` mock is shared and therefore reset after each one.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { CommandRegistry } from '../commands/CommandRegistry.ts';
import { product } from '../product/product.ts';
import { RecordingApiSender } from '../testing/RecordingApiSender.ts';
import { DefaultCommands } from './DefaultCommands.ts';

const apiSender = new RecordingApiSender();
const openExternal = vi.fn<(link: string) => Promise<void>>();
let commandRegistry: CommandRegistry;
let defaultCommands: DefaultCommands;

beforeEach(() => {
  commandRegistry = new CommandRegistry(apiSender, { track: () => {} }, product);
  defaultCommands = new DefaultCommands(
    commandRegistry,
    apiSender,
    { navigateToTroubleshooting: async () => {} },
    { openExternal },
  );
  defaultCommands.init();
});

afterEach(() => {
  vi.resetAllMocks();
});

test('the product’s help menu finds its commands', () => {
  // Entries without a command, such as headings and links, drop out here, since `flatMap` flattens
  // the empty array away.
  const commands = product.helpMenu.items.flatMap(({ command }) => command ?? []);
  // Comparing lists rather than counts makes a failure name the missing ids; after `dispose` the
  // same ids must all be gone.
  expect(commands.filter(id => !commandRegistry.hasCommand(id))).toEqual([]);
  defaultCommands.dispose();
  expect(commands.filter(id => commandRegistry.hasCommand(id))).toEqual([]);
});

test('opens links of any form, and says which one failed', async () => {
  // Without a link the command ends quietly, so only the call with the URL is recorded below, and
  // that one as text.
  await commandRegistry.executeCommand('openExternal');
  await commandRegistry.executeCommand('openExternal', new URL('https://velkor.io/docs'));
  expect(openExternal.mock.calls).toEqual([['https://velkor.io/docs']]);

  const failure = new Error('refused');
  const logged = vi.spyOn(console, 'error').mockReturnValue();
  openExternal.mockRejectedValue(failure);
  await expect(commandRegistry.executeCommand('openExternal', 'file:///etc')).rejects.toMatchObject({
    message: 'Unable to open external link file:///etc',
    cause: failure,
  });
  expect(logged).toHaveBeenCalledWith('Unable to open external link file:///etc', failure);
});
