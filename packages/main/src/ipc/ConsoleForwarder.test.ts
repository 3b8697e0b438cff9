import { runInThisContext } from 'node:vm';
import { expect, test, vi } from 'vitest';
import { ConsoleForwarder } from './ConsoleForwarder.ts';

function setUp() {
  const print = { log: vi.fn(), warn: vi.fn(), trace: vi.fn(), debug: vi.fn(), error: vi.fn() };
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

test('prints a line and sends it to the page, errors as the text that a console shows', () => {
  const { print, redirected, send } = setUp();
  const failure = new Error('no engine');
  redirected.error('Unable to connect:', failure);
  expect(print.error).toHaveBeenCalledWith('Unable to connect:', failure);
  expect(send).toHaveBeenCalledWith('console:output', 'error', [
    'Unable to connect:',
    expect.stringContaining('Error: no engine'),
  ]);
});

test('a page that is gone keeps nobody from logging', () => {
  const { print, redirected, send } = setUp();
  send.mockImplementation(() => {
    throw new Error('Object has been destroyed');
  });
  redirected.log('still here');
  expect(print.log).toHaveBeenCalledWith('still here');
});

test('names the extension whose code logs', () => {
  const { print, redirected } = setUp();
  const logIn = (folder: string): unknown[] | undefined => {
    runInThisContext("log => log('ready')", `${folder}/dist/extension.js`)(redirected.log);
    return print.log.mock.lastCall;
  };
  expect(logIn('/home/me/extensions/sample')).toEqual(['[sample]', 'ready']);
  expect(logIn('/home/me/extensions/sampler')).toEqual(['ready']);
});

test('falls silent once the application quits', () => {
  const { print, redirected, state, send } = setUp();
  state.isQuitting = true;
  redirected.log('too late');
  expect(print.log).not.toHaveBeenCalled();
  expect(send).not.toHaveBeenCalled();
});
