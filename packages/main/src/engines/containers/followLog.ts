import type { Readable } from 'node:stream';
import { finished } from 'node:stream/promises';
import { BatchedText } from '../../async/BatchedText.ts';
import type { LogText } from './LogText.ts';

interface FollowedLog {
  /** The log, with the time before each line. */
  stream: Readable;
  text: LogText;
  /** May answer with a promise to get no more before it is kept. */
  onText: (text: string) => unknown;
  signal: AbortSignal | undefined;
  /** Opens the log again from its last line on, once there can be more. Nothing when no more will come. */
  reopen: (isWhole: boolean) => Promise<Readable | undefined>;
}

/** Hands on a log as text, through every interruption. Ends with the log. */
export async function followLog({ stream, text, onText, signal, reopen }: FollowedLog): Promise<void> {
  for (let next: Readable | undefined = stream; next; ) {
    const isWhole = await deliver(next, text, piece => (signal?.aborted ? undefined : onText(piece)));
    next = await reopen(isWhole);
    if (next) text.restart();
  }
}

/** Settles when all has been taken, and answers whether the stream has come to its end. */
async function deliver(stream: Readable, text: LogText, onText: (text: string) => unknown): Promise<boolean> {
  const { promise, resolve } = Promise.withResolvers<void>();
  const batches = new BatchedText(stream, { onData: onText, onEnd: resolve });
  stream.on('data', (chunk: Buffer) => batches.write(text.take(chunk)));
  stream.on('error', () => {});
  stream.on('close', () => {
    if (stream.readableEnded) batches.write(text.end());
    void batches.end();
  });
  stream.resume();
  await promise;
  return stream.readableEnded;
}

/** As much of a log as a message to the page can well have. */
const LONGEST_PAST = 4_000_000;

/** Reads what there is of a log by now: the end of it, if that is very long. */
export async function readLog(stream: Readable, text: LogText): Promise<string> {
  let past = '';
  const add = (piece: string): void => {
    past += piece;
    if (past.length > 2 * LONGEST_PAST) past = past.slice(-LONGEST_PAST);
  };
  stream.on('data', (chunk: Buffer) => add(text.take(chunk)));
  stream.resume();
  await finished(stream);
  add(text.end());
  return past;
}
