/*
 * Checks that an operation's log survives the screen that shows it, and how logged values become
 * terminal text. Handlers that record what they hear stand in for screens, and a plain string for
 * the terminal.
 */
import { expect, test } from 'vitest';
import {
  detachOperationLog,
  reattachOperationLog,
  relayOperationLog,
  removeOperationLog,
  startOperationLog,
} from './OperationLogRelay.ts';
import { writeToTerminal } from './writeToTerminal.ts';

function createScreen() {
  const heard: unknown[] = [];
  const handler = {
    log: (values: unknown[]) => heard.push(['log', ...values]),
    warn: (values: unknown[]) => heard.push(['warn', ...values]),
    error: (values: unknown[]) => heard.push(['error', ...values]),
    onEnd: () => heard.push('end'),
  };
  return { heard, handler };
}

test('who comes back hears all that an operation has said, in its order, and then what is to come', () => {
  const [first, second] = [createScreen(), createScreen()];
  const key = startOperationLog(first.handler);
  const other = startOperationLog(first.handler);
  relayOperationLog(key, 'log', ['one']);
  detachOperationLog(key);
  relayOperationLog(key, 'error', ['two']);
  relayOperationLog(key, 'log', ['three']);
  // Both operations began with the same handler; detaching one must not silence the other.
  relayOperationLog(other, 'log', ['other']);
  expect(first.heard).toEqual([
    ['log', 'one'],
    ['log', 'other'],
  ]);

  reattachOperationLog(key, second.handler);
  relayOperationLog(key, 'finish');
  const all = [['log', 'one'], ['error', 'two'], ['log', 'three'], 'end'];
  expect(second.heard).toEqual(all);
  // Attaching again replays everything, the end included, even for the same handler.
  reattachOperationLog(key, second.handler);
  expect(second.heard).toEqual([...all, ...all]);

  removeOperationLog(key);
  relayOperationLog(key, 'log', ['late']);
  // Two replays of four entries make 8; a late message that got through would be the ninth.
  expect(second.heard).toHaveLength(8);
});

// Text without a line feed ends in a bare carriage return, so "9 %" overwrites "10 %" and the
// erase sequence clears the leftover character. Numbers, undefined and plain objects write
// nothing.
test.each([
  [['one\ntwo'], 'one\x1b[K\r\ntwo\x1b[K\r\n'],
  [['done\n'], 'done\x1b[K\r\n'],
  [[['10 %'], [['9 %']]], '10 %\x1b[K\r9 %\x1b[K\r'],
  [[new Error('no memory')], 'no memory\x1b[K\r\n'],
  [[7, undefined, {}], ''],
])('writes %j', (data, written) => {
  let text = '';
  writeToTerminal({ write: piece => (text += piece) }, data);
  expect(text).toBe(written);
});
