/*
 * Runs the default commands by id through the command registry that createTestTaskManager returns,
 * as a caller would, with link opening and image pulling replaced by mocks. A new set of registry,
 * task manager and recording sender is made before each test and init registers the commands in
 * it. The tests then look at what reached the mocks, which task messages were sent, and how
 * failures come back to the caller.
 */
import type { RecordingApiSender } from '@velkor-desktop/testing/RecordingApiSender';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { CommandRegistry } from '../commands/CommandRegistry.ts';
import type { ImageTransfers } from '../engines/images/ImageTransfers.ts';
import { product } from '../product/product.ts';
import type { TaskManager } from '../tasks/TaskManager.ts';
import { createTestTaskManager } from '../testing/createTestTaskManager.ts';
import { DefaultCommands } from './DefaultCommands.ts';

const openExternal = vi.fn<(link: string) => Promise<void>>();
const pullImage = vi.fn<ImageTransfers['pullImage']>();
let apiSender: RecordingApiSender;
let taskManager: TaskManager;
let commandRegistry: CommandRegistry;
let defaultCommands: DefaultCommands;

beforeEach(async () => {
  ({ apiSender, taskManager, commandRegistry } = await createTestTaskManager());
  defaultCommands = new DefaultCommands(
    commandRegistry,
    apiSender,
    { navigateToTroubleshooting: async () => {} },
    { openExternal },
    taskManager,
    { imageTransfers: { pullImage } },
  );
  defaultCommands.init();
});

afterEach(() => {
  // Both mocks are shared by the whole module, so a rejection set in one test would still apply in
  // the next, as would its recorded calls.
  vi.resetAllMocks();
});

test('the product’s help menu finds its commands', () => {
  // Menu items without a command give an empty array, which flatMap drops.
  const commands = product.helpMenu.items.flatMap(({ command }) => command ?? []);
  expect(commands.filter(id => !commandRegistry.hasCommand(id))).toEqual([]);
  defaultCommands.dispose();
  expect(commands.filter(id => commandRegistry.hasCommand(id))).toEqual([]);
});

test('opens links of any form, and says which one failed', async () => {
  // Without a link the command ends quietly, so the single recorded call below comes from the URL
  // object, turned into a string.
  await commandRegistry.executeCommand('openExternal');
  await commandRegistry.executeCommand('openExternal', new URL('https://velkor.example/docs'));
  expect(openExternal.mock.calls).toEqual([['https://velkor.example/docs']]);

  const failure = new Error('refused');
  const logged = vi.spyOn(console, 'error').mockReturnValue();
  openExternal.mockRejectedValue(failure);
  await expect(commandRegistry.executeCommand('openExternal', 'file:///etc')).rejects.toMatchObject({
    message: 'Unable to open external link file:///etc',
    cause: failure,
  });
  expect(logged).toHaveBeenCalledWith('Unable to open external link file:///etc', failure);
});

test('pulls an image as a task, to which the caller may give an action', async () => {
  const connection = { name: 'docker', endpoint: { socketPath: '/docker.sock' } };
  const onProgress = (): void => {};
  const open = vi.fn();
  const pull = (...args: unknown[]) => commandRegistry.executeCommand('pullImage', connection, ...args);
  // No progress callback is given, so neither a pull nor a task may begin.
  await pull('app');
  expect(pullImage).not.toHaveBeenCalled();
  expect(apiSender.dataOf('task-created')).toEqual([]);

  await pull('app', onProgress, 'linux/arm64', 'Open', open);
  // The action's name and function stay with the task and don't reach the engine.
  expect(pullImage).toHaveBeenCalledExactlyOnceWith(connection, 'app', onProgress, 'linux/arm64');
  await taskManager.execute('task-1');
  expect(open).toHaveBeenCalledOnce();

  const failure = new Error('refused');
  pullImage.mockRejectedValue(failure);
  // The caller gets the very same error object, while the task keeps a readable text of it.
  await expect(pull('app', onProgress)).rejects.toBe(failure);
  expect(apiSender.dataOf('task-updated')).toMatchObject([
    { name: 'Pulling app', status: 'success', action: 'Open' },
    { status: 'failure', error: 'Something went wrong while trying to pull app: refused;' },
  ]);
});
