/*
 * Checks the forwarder with mocks for the console and for the way to the page. Fake timers hold
 * back the delayed sending until a test runs them, so a test can look at both the moment of
 * logging and the one after.
 */
import { runInThisContext } from 'node:vm';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ConsoleForwarder } from './ConsoleForwarder.ts';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

function setUp() {
  const print = { log: vi.fn(), warn: vi.fn(), trace: vi.fn(), debug: vi.fn(), error: vi.fn() };
  // A copy, because the forwarder replaces the methods of the console it gets. Tests log through
  // the copy and read in the originals what was printed.
  const redirected = { ...print };
  const state = { isQuitting: false };
  const send = vi.fn();
  const forwarder = new ConsoleForwarder({
    console: redirected,
    send,
    extensionFolders: () => [['/home/me/extensions/sample', 'sample']],
    isQuitting: () => state.isQuitting,
  });
  forwarder.redirectLogging();
  return { print, redirected, state, send };
}

test('prints a line and sends it to the page a moment later, errors as the text that a console shows', () => {
  const { print, redirected, send } = setUp();
  const failure = new Error('no engine');
  redirected.error('Unable to connect:', failure);
  expect(print.error).toHaveBeenCalledWith(expect.stringContaining('Unable to connect: Error: no engine'));
  redirected.log('again');
  expect(send).not.toHaveBeenCalled();
  vi.runAllTimers();
  expect(send.mock.calls).toEqual([
    ['console:output', 'error', ['Unable to connect:', expect.stringContaining('Error: no engine')]],
    ['console:output', 'log', ['again']],
  ]);
});

test('a terminal gets no commands, such as one that fills the clipboard', () => {
  const { print, redirected } = setUp();
  // The first sequence, from ESC to BEL, sets the clipboard. The second starts with the one-byte
  // form of ESC [ and clears the screen, and the carriage return would let later text cover the
  // line.
  const command = '\x1b]52;c;a+b=\x07\x9b2J\r';
  redirected.warn(`pod ${command}\n\tgone`, new Error(command));
  const text = String(print.warn.mock.lastCall?.[0]);
  expect(text).toMatch(/^pod .*\n\tgone Error: /);
  // A double negative: it finds any control character other than a newline or a tab.
  expect(text).not.toMatch(/[^\P{Cc}\n\t]/u);
});

test('a page that is gone keeps nobody from logging', () => {
  const { print, redirected, send } = setUp();
  send.mockImplementation(() => {
    throw new Error('Object has been destroyed');
  });
  redirected.log('still here');
  vi.runAllTimers();
  expect(print.log).toHaveBeenCalledWith('still here');
  // The failure is logged through the redirected console too. It is printed but not queued, or
  // each failed sending would set the timer for another one.
  expect(print.error).toHaveBeenCalledOnce();
});

test('names the extension whose code logs', () => {
  const { print, redirected } = setUp();
  const logIn = (folder: string): unknown => {
    // The second argument is the file name that the call stack shows for this code, so no such
    // file has to exist.
    runInThisContext("log => log('ready')", `${folder}/dist/extension.js`)(redirected.log);
    return print.log.mock.lastCall?.[0];
  };
  expect(logIn('/home/me/extensions/sample')).toBe('[sample] ready');
  // This folder's name only begins like the extension's. The comparison includes the separator
  // after the folder, so it doesn't match.
  expect(logIn('/home/me/extensions/sampler')).toBe('ready');
});

test('falls silent once the application quits', () => {
  const { print, redirected, state, send } = setUp();
  // Set after the redirection: the forwarder has to ask anew at each line.
  state.isQuitting = true;
  redirected.log('too late');
  vi.runAllTimers();
  expect(print.log).not.toHaveBeenCalled();
  expect(send).not.toHaveBeenCalled();
});
