/*
 * Runs the log following against a server on a socket that plays the engine, and checks which
 * events reach the callback up to 'end'. logsContainer settles before the stream is done, so the
 * tests poll with vi.waitFor. The servers leave /events unanswered, which keeps that request open.
 */
import { join } from 'node:path';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { startSocketServer } from '@velkor-desktop/testing/startSocketServer';
import { expect, test, vi } from 'vitest';
import { createTestContainerRegistry } from '../../testing/createTestContainerRegistry.ts';

test('a log that is cancelled while it is being opened again ends', async () => {
  const abort = new AbortController();
  const socketPath = join(await createTemporaryFolder(), 'engine.sock');
  await startSocketServer(socketPath, ({ url = '' }, response) => {
    if (url.startsWith('/events')) return;
    // Ends after one line while the container counts as running, so the log is to be opened again.
    if (url.includes('/logs')) {
      response.end('2026-01-02T03:04:05.1Z a line\n');
      return;
    }
    // Asked before each time that the log is opened again.
    if (received.length > 0) abort.abort();
    response.end(JSON.stringify({ Config: { Tty: true }, State: { Running: true } }));
  });

  const { registry, connect } = await createTestContainerRegistry();
  connect('engine', socketPath);
  // The handler above reads it too: requests reach that only in a later turn of the event loop,
  // after this line has run.
  const received: string[] = [];
  await registry.logs.logsContainer({
    engineId: 'test.engine',
    id: 'container',
    callback: event => received.push(event),
    signal: abort.signal,
  });
  // Only the event names are kept. Reopening sleeps 500 ms even when cancelled, within the 1000 ms
  // that waitFor allows by default.
  await vi.waitFor(() => expect(received).toEqual(['first-message', 'data', 'end']));
});

test('a log that is cancelled before its first line ends', async () => {
  const abort = new AbortController();
  const socketPath = join(await createTemporaryFolder(), 'engine.sock');
  await startSocketServer(socketPath, ({ url = '' }, response) => {
    // An engine answers only once there is something to tell.
    if (url.includes('/logs')) abort.abort();
    else if (!url.startsWith('/events')) response.end(JSON.stringify({ Config: { Tty: true } }));
  });

  const { registry, connect } = await createTestContainerRegistry();
  connect('engine', socketPath);
  const callback = vi.fn();
  await registry.logs.logsContainer({
    engineId: 'test.engine',
    id: 'container',
    callback,
    signal: abort.signal,
  });
  // Compares the whole list of calls: a cancelled opening may tell neither 'error' nor
  // 'first-message'.
  await vi.waitFor(() => expect(callback.mock.calls).toEqual([['end', '']]));
});

test('a proxy before the engine that answers in chunks leaves no trace in the log', async () => {
  const socketPath = join(await createTemporaryFolder(), 'proxy.sock');
  await startSocketServer(socketPath, ({ url = '' }, response) => {
    if (url.startsWith('/events')) return;
    // The header makes Node frame the 7 bytes as a chunk, with their length before them and an
    // empty chunk at the end; none of that may show up as text.
    if (url.includes('/logs')) response.writeHead(200, { 'Transfer-Encoding': 'chunked' }).end('a line\n');
    else response.end(JSON.stringify({ Config: { Tty: true }, State: { Running: false } }));
  });
  const { registry, connect } = await createTestContainerRegistry();
  connect('engine', socketPath);
  const callback = vi.fn();
  await registry.logs.logsContainer({ engineId: 'test.engine', id: 'container', callback });
  await vi.waitFor(() => expect(callback).toHaveBeenLastCalledWith('end', ''));
  expect(callback).toHaveBeenCalledWith('data', 'a line\n');
});
