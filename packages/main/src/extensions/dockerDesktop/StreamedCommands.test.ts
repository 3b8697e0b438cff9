import { FakePage } from '@velkor-desktop/shell/testing/FakePage';
import { expect, test } from 'vitest';
import type { CommandListener } from './DockerPluginAdapter.ts';
import { StreamedCommands } from './StreamedCommands.ts';

/** Starts a command whose output and end are the test's. */
function start(command: string, options = {}) {
  const { promise, resolve } = Promise.withResolvers<number>();
  let output: CommandListener | undefined;
  let signal: AbortSignal | undefined;
  const commands = new StreamedCommands({
    run: (_command, listener, aborted) => {
      output = listener;
      signal = aborted;
      return promise;
    },
  });
  const page = new FakePage();
  const ended = commands.handleExecWithOptions(page, ['tools', 'velkor', command, 'id', options, []]);
  return { commands, page, write: (text: string) => output?.onStdout(text), signal, end: resolve, ended };
}

test('output comes line by line where the page wants it so, and the last line needs no end', async () => {
  const { page, write, end, ended } = start('ps', { splitOutputLines: true });
  for (const text of ['a', 'b\nc\n', 'd']) write(text);
  end(0);
  await ended;
  expect(page.sent.map(([channel, , value]) => [channel.split('-').at(-1), value])).toEqual([
    ['stdout', 'ab'],
    ['stdout', 'c'],
    ['stdout', 'd'],
    ['close', 0],
  ]);
});

test('a command that only watches ends with its page; another goes on, until the page stops it', async () => {
  const [watching, working] = [start('logs'), start('run')];
  for (const { page } of [watching, working]) page.close();
  expect([watching, working].map(({ signal }) => signal?.aborted)).toEqual([true, false]);
  working.write('nobody hears this');
  working.commands.abort('id');
  expect(working.signal?.aborted).toBe(true);
  working.end(1);
  await working.ended;
  expect(working.page.sent).toEqual([]);
});

test('a command that can’t be run as it is written ends with an error', async () => {
  const { page, ended } = start('run', { env: { COLOR: 5 } });
  await ended;
  expect(page.sent.map(([channel, id]) => [channel.split('-').at(-1), id])).toEqual([
    ['error', 'id'],
    ['close', 'id'],
  ]);
});
