/*
 * Checks how PageStreams paces what it sends and when a stream ends, with a recording shell in
 * place of the page. The test plays both sides: it sends through a stream, reads what arrived in
 * `page.sent`, and confirms or reloads with `tell`. A promise of a confirmed send stays open until
 * such a message comes.
 */
import { PAGE_OPENED_CHANNEL } from '@velkor-desktop/core-api/api-sender';
import { containers } from '@velkor-desktop/core-api/bridge/containers';
import { images } from '@velkor-desktop/core-api/bridge/images';
import { RecordingShell } from '@velkor-desktop/shell/testing/RecordingShell';
import { expect, test, vi } from 'vitest';
import { PageRequests } from './PageRequests.ts';
import { PageStreams } from './PageStreams.ts';

function openPage() {
  const shell = new RecordingShell();
  const page = shell.windows.create({}).webContents;
  const streams = new PageStreams(new PageRequests(shell.messages, () => true), (...message) =>
    page.send(...message),
  );
  const tell = (channel: string, ...args: unknown[]): void => shell.messages.send(page, channel, ...args);
  return { streams, page, tell };
}

const channel = 'container-provider-registry:logsContainer-onData';

/** Tells which of the promises have settled, by their numbers. */
function watch(...promises: Promise<void>[]): number[] {
  const settled: number[] = [];
  // The numbers are added in the order of settling, so [2, 0] says that the third promise settled
  // before the first.
  for (const [index, promise] of promises.entries()) promise.then(() => settled.push(index));
  return settled;
}

test('output waits until the page has taken it, each caller’s by itself', async () => {
  const { streams, page, tell } = openPage();
  const [first, second] = [1, 2].map(id => streams.open(containers, 'logsContainer', id));
  if (!first || !second) throw new Error('There is no stream');
  const settled = watch(
    first.send('onData', 'data', 'a'),
    first.send('onData', 'data', 'b'),
    second.send('onData', 'data', 'c'),
  );
  expect(page.sent).toEqual([
    [channel, 1, 'data', 'a'],
    [channel, 1, 'data', 'b'],
    [channel, 2, 'data', 'c'],
  ]);
  tell(channel, 2);
  await vi.waitFor(() => expect(settled).toEqual([2]));
  // A confirmation names only the caller, not the message, so it releases the oldest one waiting:
  // 'a' (0) settles, while 'b' (1) needs a confirmation of its own.
  tell(channel, 1);
  await vi.waitFor(() => expect(settled).toEqual([2, 0]));
  // Nobody confirms this one, so the test would hang here if the operation were declared as
  // confirmed.
  await streams.open(images, 'pullImage', 1).send('onData', { status: 'Pulling' });
});

test('a page that is loaded anew ends what the one before followed, and gets nothing of it', async () => {
  const { streams, page, tell } = openPage();
  const before = streams.open(containers, 'logsContainer', 1);
  const taken = before.send('onData', 'data', 'old');
  tell(PAGE_OPENED_CHANNEL);
  // The page never confirmed 'old'; opening anew releases whoever waits, who would otherwise wait
  // forever.
  await taken;
  expect(before.signal.aborted).toBe(true);
  await before.send('onData', 'data', 'late');

  const now = streams.open(containers, 'logsContainer', 1);
  expect(now.signal.aborted).toBe(false);
  now.send('onData', 'data', 'new');
  expect(page.sent.map(([, , , text]) => text)).toEqual(['old', 'new']);
});

test('the last message ends what the stream needed, and nothing of it stays until the page has gone', async () => {
  const { streams, page, tell } = openPage();
  const stream = streams.open(containers, 'logsContainer', 1);
  const stop = vi.fn<() => void>();
  stream.signal.addEventListener('abort', stop);
  const taken = stream.send('onData', 'data', 'a');
  expect(stop).not.toHaveBeenCalled();
  // `send` aborts the signal before its first await, so the effect shows without waiting. The
  // message itself still goes out, because the check for an ended stream came before.
  stream.send('onData', 'end', '');
  expect(stop).toHaveBeenCalledOnce();
  stream.send('onData', 'data', 'late');
  // Both 'a' and the end wait under this caller id; one confirmation is enough for the older, 'a'.
  tell(channel, 1);
  await taken;
  expect(page.sent.map(([, , event]) => event)).toEqual(['data', 'end']);
});

test('a message that cannot be sent is reported, and nobody waits for it', async () => {
  const report = vi.spyOn(console, 'error').mockReturnValue();
  const { streams, page } = openPage();
  page.isGone = true;
  await streams.open(containers, 'logsContainer', 1).send('onData', 'data', 'lost');
  expect(report).toHaveBeenCalledExactlyOnceWith(`Unable to send ${channel} to the page`, expect.any(Error));
  report.mockRestore();
});

// The compiler does the checking: a ts-expect-error is itself an error as soon as the line under
// it is accepted.
test('only what is declared can be sent', () => {
  const { streams } = openPage();
  // @ts-expect-error: nothing follows the answer of a request
  streams.open(images, 'listImages', 1);
  const pull = streams.open(images, 'pullImage', 1);
  // @ts-expect-error: the page doesn't listen to such an event
  pull.send('onProgress', { status: 'Pulling' });
  // @ts-expect-error: progress is a record
  pull.send('onData', 'Pulling');
});
