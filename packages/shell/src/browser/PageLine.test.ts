import { expect, test, vi } from 'vitest';
import { DevToolsSession } from './DevToolsSession.ts';
import { PageLine } from './PageLine.ts';

/** The browser closes its pipe, and with it the window, when a single command has more bytes. */
const LARGEST_COMMAND = 100 * 1024 * 1024;

test('however much waits for the page, it goes in commands that the browser takes', async () => {
  const commands: string[] = [];
  const session: DevToolsSession = new DevToolsSession(command => {
    commands.push(JSON.stringify(command));
    setImmediate(() => session.settle({ id: command.id, result: undefined as never }));
  });
  const options = { pageScript: '', bridgeScript: '', onMessage: () => {}, onBridgeStarted: () => {} };
  const line = new PageLine(session, 'page', options);
  // What comes before the page is there waits for it.
  const text = 'x'.repeat(8_000_000);
  for (let index = 0; index < 15; index++) line.send('message', text);
  line.send('message', 'the end');
  session.emit('Runtime.executionContextCreated', {
    context: { id: 1, uniqueId: '1', origin: '', name: 'velkor-bridge', auxData: { frameId: 'page' } },
  });
  await vi.waitFor(() => expect(commands.at(-1)).toContain('the end'));
  expect(commands.join('').split(text)).toHaveLength(16);
  expect(Math.max(...commands.map(({ length }) => length))).toBeLessThan(LARGEST_COMMAND);

  expect(() => line.send('message', text.repeat(15))).toThrow("The page can't take 120 MB at once");
});
