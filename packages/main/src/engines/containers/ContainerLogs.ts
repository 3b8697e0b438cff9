import type { Readable } from 'node:stream';
import { setTimeout as sleep } from 'node:timers/promises';
import type { TextStreamCallback } from '@velkor-desktop/core-api/bridge/textStream';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { BatchedText } from '../../async/BatchedText.ts';
import type { UsageTracker } from '../../host/UsageTracker.ts';
import { MOST_ROWS } from '../../terminals/getScrollback.ts';
import type { ContainerLogQuery, EngineClient } from '../client/EngineClient.ts';
import { EngineError } from '../client/EngineError.ts';
import type { EngineConnections } from '../connections/EngineConnections.ts';
import { trackOperation } from '../trackOperation.ts';
import { LogPosition } from './LogPosition.ts';
import { OutputText } from './OutputText.ts';
import { toUnixSeconds } from './toUnixSeconds.ts';

/** Keeps an engine from being asked all the time that ends each log at once. */
const REOPENING_DELAY = 500;

export interface LogsContainerOptions {
  engineId: string;
  id: string;
  /** May answer with a promise to get no more before it is kept. */
  callback: (...message: Parameters<TextStreamCallback>) => unknown;
  /** Ends the stream. */
  signal?: AbortSignal;
  tail?: number;
  timestamps?: boolean;
  /** A date text. */
  since?: string;
  /** Lines aren't wanted that would scroll out of a terminal at once: there can be millions. */
  forTerminal?: boolean;
}

/** Follows the logs of containers, also when their engine ends for a while. */
export class ContainerLogs {
  constructor(
    private readonly connections: EngineConnections,
    private readonly telemetry: UsageTracker,
    private readonly getScrollback: () => number,
  ) {}

  /** The newest lines that there are by now, each after its time: as many as a terminal keeps. */
  async readPast(engineId: string, id: string): Promise<string> {
    const client = this.connections.getMatchingEngine(engineId);
    const tail = this.getScrollback() + MOST_ROWS;
    let text = '';
    const output = new OutputText(await hasFramedLog(client, id), piece => {
      text += piece;
    });
    for await (const chunk of await openLog(client, { id, tail, timestamps: true }, { follow: false })) {
      output.write(chunk);
    }
    output.end();
    return text.split('\n').map(joinParts).join('\n');
  }

  /** Ends once the engine has been asked; the rest goes to the callback. */
  async logsContainer(options: LogsContainerOptions): Promise<void> {
    const client = this.connections.getMatchingEngine(options.engineId);
    const isFramed = await hasFramedLog(client, options.id);
    const { callback, signal } = options;
    trackOperation(this.telemetry, 'logsContainer', () => this.#follow(client, isFramed, options)).catch(
      (error: unknown) => {
        if (!signal?.aborted) callback('error', `Unable to read the log: ${messageOf(error)}`);
        // Until then the bridge keeps the page's callback, and with it the whole view of the log.
        callback('end', '');
      },
    );
  }

  /** Ends when the stream is open. */
  async #follow(client: EngineClient, isFramed: boolean, wanted: LogsContainerOptions): Promise<void> {
    const { callback, signal } = wanted;
    const lines =
      wanted.forTerminal && wanted.tail === undefined ? this.getScrollback() + MOST_ROWS : undefined;
    const start = lines && (await findStart(client, wanted, lines));
    const options = { ...wanted, since: start || wanted.since };
    // An engine finds the last lines at once, but reads all to find a time. Some may have come since it was asked.
    let stream = await openLog(client, options, lines && options.since ? { tail: 10 * lines } : {});

    let isFirst = true;
    const source = { pause: () => stream.pause(), resume: () => stream.resume() };
    const text = new BatchedText(source, {
      onData: data => {
        // Who has cancelled the stream doesn't want what was still waiting.
        if (signal?.aborted) return undefined;
        if (isFirst) callback('first-message', '');
        isFirst = false;
        return callback('data', data);
      },
      onEnd: () => callback('end', ''),
    });
    const output = new OutputText(isFramed, piece => text.write(piece));
    const position = new LogPosition();

    const read = (): void => {
      position.restart();
      stream.on('data', (chunk: Buffer) => output.write(position.takeNew(chunk)));
      stream.on('close', async () => {
        const next = await this.#reopen(options);
        if (next) {
          stream = next;
          read();
          return;
        }
        output.end();
        text.end();
      });
      stream.resume();
    };
    read();
  }

  /** Nothing when the log has come to its end: the engine is there, and the container doesn't run. */
  async #reopen(options: LogsContainerOptions): Promise<Readable | undefined> {
    const { engineId, id, tail, signal } = options;
    // The last lines are others by then.
    if (tail !== undefined) return undefined;
    for (let wasGone = false; !signal?.aborted; wasGone = true) {
      try {
        const client = this.connections.getMatchingEngine(engineId);
        const { State } = await client.getContainer(id).inspect();
        if (!wasGone && (!State.Running || State.Restarting)) return undefined;
        await sleep(REOPENING_DELAY);
        return await openLog(client, options);
      } catch (error: unknown) {
        if (error instanceof EngineError || signal?.aborted) return undefined;
        await this.#engineIsBack(engineId, signal);
      }
    }
    return undefined;
  }

  async #engineIsBack(engineId: string, signal: AbortSignal | undefined): Promise<void> {
    const { promise, resolve } = Promise.withResolvers<void>();
    const subscription = this.connections.onApiAttached(id => {
      if (id === engineId) resolve();
    });
    const stop = (): void => resolve();
    signal?.addEventListener('abort', stop);
    await promise;
    signal?.removeEventListener('abort', stop);
    subscription.dispose();
  }
}

function openLog(
  client: EngineClient,
  { id, signal, tail, timestamps, since }: Omit<LogsContainerOptions, 'engineId' | 'callback'>,
  query: ContainerLogQuery = {},
): Promise<Readable> {
  const all = { follow: true, stdout: true, stderr: true, tail, timestamps };
  return client.openLog(id, { ...all, since: since && toUnixSeconds(since), ...query }, signal);
}

/** When the first of the last lines was written. Unlike those, the log from there on begins the same whenever it is read. */
async function findStart(
  client: EngineClient,
  options: LogsContainerOptions,
  lines: number,
): Promise<string | undefined> {
  let text = '';
  for await (const chunk of await openLog(client, options, {
    follow: false,
    tail: lines,
    timestamps: true,
  })) {
    text += chunk;
    const [time] = /\d{4}-\d\d-\d\dT\S+(?= )/.exec(text) ?? [];
    if (time) return time;
  }
  return undefined;
}

/** An engine keeps a very long line in parts, and puts its time before each of them. */
function joinParts(line: string): string {
  const time = line.slice(0, line.indexOf(' ') + 1);
  return time + line.replaceAll(time, '');
}

/** Without a terminal, a container has two outputs, which come in frames. */
async function hasFramedLog(client: EngineClient, id: string): Promise<boolean> {
  try {
    const { Config } = await client.getContainer(id).inspect();
    return !Config.Tty;
  } catch (error: unknown) {
    console.warn(`Unable to read the TTY mode of container ${id}`, error);
    return false;
  }
}
