/*
 * Checks that commands run by their ids and that the palette shows the right entries. Each test
 * gets a new registry with a mocked usage tracker and a sender that records messages, so the
 * expected calls and messages start from none. Palette tests read the entries back after
 * registering and disposing, since both change the same lists.
 */
import { RecordingApiSender } from '@velkor-desktop/testing/RecordingApiSender';
import { beforeEach, expect, test, vi } from 'vitest';
import { product } from '../product/product.ts';
import { CommandRegistry } from './CommandRegistry.ts';

const track = vi.fn<(eventName: string, properties?: Record<string, unknown>) => void>();
let apiSender: RecordingApiSender;
let registry: CommandRegistry;

beforeEach(() => {
  track.mockReset();
  apiSender = new RecordingApiSender();
  registry = new CommandRegistry(apiSender, { track }, product);
});

const titles = (): unknown[] => registry.getCommandPaletteCommands().map(({ title }) => title);

test('answers what the command answers, on its receiver, and records the use once it is over', async () => {
  const counter = {
    total: 1,
    async add(by: number, times: number) {
      await Promise.resolve();
      this.total += by * times;
      return this.total;
    },
  };
  registry.registerCommand('add', counter.add, counter);
  const execution = registry.executeCommand('add', 2, 3);
  // The command has started but is still waiting, and usage is recorded only once it has settled.
  // The answer is 1 + 2 * 3 = 7, which needs counter as the receiver.
  expect(track).not.toHaveBeenCalled();
  expect(await execution).toBe(7);
  expect(track.mock.calls).toEqual([['executeCommand', { commandId: 'add' }]]);
});

test('passes every failure on as it is, and records it', async () => {
  const failure = new Error('no engine');
  registry.registerCommand('throws', () => {
    throw failure;
  });
  // A rejection reaches the registry's catch only because it awaits the command there; returned
  // without await, it would be recorded without its error.
  registry.registerCommand('rejects', () => Promise.reject(failure));
  await expect(registry.executeCommand('throws')).rejects.toBe(failure);
  await expect(registry.executeCommand('rejects')).rejects.toBe(failure);
  await expect(registry.executeCommand('missing')).rejects.toThrow('Unknown command: missing');
  expect(track.mock.calls.map(([, properties]) => properties)).toEqual([
    { commandId: 'throws', error: failure },
    { commandId: 'rejects', error: failure },
    { commandId: 'missing', error: new Error('Unknown command: missing') },
  ]);
});

test('an id belongs to its first registration until that is disposed', async () => {
  const first = registry.registerCommand('open', () => 'first');
  expect(() => registry.registerCommand('open', () => 'second')).toThrow("command 'open' already exists");
  expect(await registry.executeCommand('open')).toBe('first');

  first.dispose();
  registry.registerCommand('open', () => 'third');
  // The registry removes commands by id, so a repeated dispose that ran its function again would
  // delete 'third'.
  first.dispose();
  expect(await registry.executeCommand('open')).toBe('third');
});

test('the palette lists services’ and extensions’ commands by title', () => {
  registry.registerCommandsFromExtension('acme.tools', [
    { command: 'tools.untitled', category: 'Tools' },
    { command: 'tools.zip', title: 'Zip', enablement: 'ready' },
    { title: 'Without a command' },
    { command: 'tools.edit', title: 'Édit' },
  ]);
  registry.registerCommandPalette({ command: 'back', title: 'Go Back', category: 'Navigation' });
  // A plain comparison of character codes would put "Édit" after "Zip". The entry without a
  // command is left out, and the one without a title goes last and shows no category.
  expect(registry.getCommandPaletteCommands()).toEqual([
    { id: 'tools.edit', title: 'Édit' },
    { id: 'back', title: 'Navigation: Go Back' },
    { id: 'tools.zip', title: 'Zip', enablement: 'ready' },
    { id: 'tools.untitled' },
  ]);
});

test('a registration takes just its own entries out of the palette again', () => {
  registry.registerCommandPalette({ command: 'open', title: 'Open' }, { command: 'close', title: 'Close' });
  const second = registry.registerCommandPalette({ command: 'open', title: 'Open Again' });
  // Entries are removed by object identity, so the first 'open' stays although the ids are equal.
  second.dispose();
  expect(titles()).toEqual(['Close', 'Open']);

  registry.registerCommandsFromExtension('acme.tools', [{ command: 'old', title: 'Old' }]);
  // The second list replaces the first one of the same extension, so 'Old' is gone without a
  // dispose.
  const update = registry.registerCommandsFromExtension('acme.tools', [{ command: 'new', title: 'New' }]);
  expect(titles()).toEqual(['Close', 'New', 'Open']);
  update.dispose();
  expect(titles()).toEqual(['Close', 'Open']);

  // Replacing an extension's commands sends just 'commands-added'; 'commands-removed' comes from
  // the two disposals.
  expect(apiSender.sent.map(({ name }) => name)).toEqual([
    'commands-added',
    'commands-added',
    'commands-removed',
    'commands-added',
    'commands-added',
    'commands-removed',
  ]);
});
