import type { Readable } from 'node:stream';
import { setTimeout as sleep } from 'node:timers/promises';
import type { TextStreamCallback } from '@velkor-desktop/core-api/bridge/textStream';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import type { UsageTracker } from '../../host/UsageTracker.ts';
import { MOST_ROWS } from '../../terminals/getScrollback.ts';
import type { ContainerLogQuery } from '../client/EngineClient.ts';
import { EngineError } from '../client/EngineError.ts';
import type { EngineConnections } from '../connections/EngineConnections.ts';
import type { EngineEvents } from '../connections/EngineEvents.ts';
import { trackOperation } from '../trackOperation.ts';
import { followLog, readLog } from './followLog.ts';
import { LogText } from './LogText.ts';
import { toUnixSeconds } from './toUnixSeconds.ts';

/** Keeps an engine from being asked all the time that ends each log at once. */
const REOPENING_DELAY = 500;
/** A process can have written before its engine calls it started. Two of a container begin further apart. */
const START_DELAY = 100;

export interface LogsContainerOptions {
  engineId: string;
  id: string;
  /** May answer with a promise to get no more before it is kept. */
  callback: (...message: Parameters<TextStreamCallback>) => unknown;
  /** Ends the stream. */
  signal?: AbortSignal;
  tail?: number;
  timestamps?: boolean;
  /** The time of a line: those up to it aren't wanted. */
  since?: string;
  /**
   * Goes on each time that the container has started again. Lines aren't wanted that would scroll out of a terminal at once: there
   * can be millions.
   */
  forTerminal?: boolean;
}

/** Follows the logs of containers, also when their engine ends for a while. */
export class ContainerLogs {
  constructor(
    private readonly connections: EngineConnections,
    private readonly events: Pick<EngineEvents, 'onEvent'>,
    private readonly telemetry: UsageTracker,
    private readonly getScrollback: () => number,
  ) {}

  /** The newest lines that there are by now, each after its time: as many as a terminal keeps. */
  async readPast(engineId: string, id: string): Promise<string> {
    const query = { tail: this.getScrollback() + MOST_ROWS, follow: false };
    return readLog(await this.#open(engineId, id, query), new LogText({ keepsTimes: true, endsLines: true }));
  }

  /** What a container's last process has written in its terminal, and how it has ended; nothing of one that runs, or never did. */
  async readTerminalEnd(
    engineId: string,
    id: string,
  ): Promise<{ output: string; exitCode: number } | undefined> {
    const { State } = await this.connections.getMatchingContainer(engineId, id).inspect();
    if (State.Running || State.Status === 'created') return undefined;
    const since = new Date(Date.parse(State.StartedAt) - START_DELAY).toISOString();
    const query = { tail: this.getScrollback(), since, follow: false };
    try {
      const log = await this.#open(engineId, id, query);
      return { output: await readLog(log, new LogText({ isOneRun: true })), exitCode: State.ExitCode };
    } catch (error: unknown) {
      // Not every engine keeps a log of each container.
      if (error instanceof EngineError) return { output: '', exitCode: State.ExitCode };
      throw error;
    }
  }

  /** Ends once the engine has been asked; the rest goes to the callback. */
  async logsContainer(options: LogsContainerOptions): Promise<void> {
    const { engineId, callback, signal } = options;
    this.connections.getMatchingEngine(engineId);
    trackOperation(this.telemetry, 'logsContainer', () => this.#follow(options)).catch((error: unknown) => {
      if (!signal?.aborted) callback('error', `Unable to read the log: ${messageOf(error)}`);
      // Until then the bridge keeps the page's callback, and with it the whole view of the log.
      callback('end', '');
    });
  }

  /** Ends when the stream is open. */
  async #follow(options: LogsContainerOptions): Promise<void> {
    const { engineId, id, callback, signal, timestamps, since, forTerminal = false } = options;
    const tail = options.tail ?? (forTerminal ? this.getScrollback() + MOST_ROWS : undefined);
    const goesOn = options.tail === undefined;
    const text = new LogText({ after: since, keepsTimes: timestamps, endsLines: forTerminal && goesOn });
    // An engine finds the last lines at once, but reads all to find a time. Many may have come meanwhile.
    const openAgain = () => this.#open(engineId, id, { tail: tail && 10 * tail, since: text.last }, signal);
    const news = this.#awaitNews(engineId, id, signal);

    let last: string | undefined;
    const reopen = async (): Promise<Readable | undefined> => {
      while (goesOn && !signal?.aborted) {
        try {
          const { State } = await this.connections.getMatchingEngine(engineId).getContainer(id).inspect();
          const isRunning = State.Running && !State.Restarting;
          if (!isRunning && !forTerminal) return undefined;
          // An engine may end the log of a container that stops before its last line.
          if (isRunning || text.last !== last) await sleep(REOPENING_DELAY);
          else await news.next();
          last = text.last;
          return await openAgain();
        } catch (error: unknown) {
          if (error instanceof EngineError) return undefined;
          await news.next();
        }
      }
      return undefined;
    };

    let isFirst = true;
    const onText = (piece: string): unknown => {
      if (isFirst) callback('first-message', '');
      isFirst = false;
      return callback('data', piece);
    };
    try {
      const stream = await this.#open(engineId, id, { tail, since }, signal);
      void followLog({ stream, text, onText, signal, reopen }).finally(() => {
        news.dispose();
        callback('end', '');
      });
    } catch (error: unknown) {
      news.dispose();
      throw error;
    }
  }

  #open(engineId: string, id: string, query: ContainerLogQuery, signal?: AbortSignal): Promise<Readable> {
    const { since } = query;
    const all = { follow: true, stdout: true, stderr: true, timestamps: true };
    const client = this.connections.getMatchingEngine(engineId);
    return client.openLog(id, { ...all, ...query, since: since && toUnixSeconds(since) }, signal);
  }

  /** Tells when the container has started or its engine is back, also when that was before somebody waited for it. */
  #awaitNews(engineId: string, containerId: string, signal: AbortSignal | undefined) {
    let news = Promise.withResolvers<void>();
    const tell = (): void => news.resolve();
    const subscriptions = [
      this.connections.onApiAttached(id => id === engineId && tell()),
      this.events.onEvent(({ status, id }) => status === 'start' && id === containerId && tell()),
    ];
    signal?.addEventListener('abort', tell);
    return {
      next: async (): Promise<void> => {
        await news.promise;
        news = Promise.withResolvers<void>();
      },
      dispose: (): void => {
        signal?.removeEventListener('abort', tell);
        for (const subscription of subscriptions) subscription.dispose();
      },
    };
  }
}
