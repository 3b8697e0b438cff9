import { StringDecoder } from 'node:string_decoder';
import type { TextStreamCallback } from '@velkor-desktop/core-api/bridge/textStream';
import type { UsageTracker } from '../../telemetry/UsageTracker.ts';
import type { EngineClient } from '../client/EngineClient.ts';
import type { EngineConnections } from '../connections/EngineConnections.ts';
import { trackOperation } from '../trackOperation.ts';
import { OutputFrames, type OutputKind } from './OutputFrames.ts';
import { PacedText } from './PacedText.ts';
import { toUnixSeconds } from './toUnixSeconds.ts';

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
}

/** Follows the logs of containers. */
export class ContainerLogs {
  constructor(
    private readonly connections: EngineConnections,
    private readonly telemetry: UsageTracker,
  ) {}

  /** Ends once the engine has been asked; the rest goes to the callback. */
  async logsContainer(options: LogsContainerOptions): Promise<void> {
    const client = this.connections.getMatchingEngine(options.engineId);
    const isFramed = await hasFramedLog(client, options.id);
    // Only telemetry hears of a log that can't be opened.
    trackOperation(this.telemetry, 'logsContainer', () => this.#follow(client, isFramed, options)).catch(
      () => {},
    );
  }

  /** Ends when the stream is open. */
  async #follow(client: EngineClient, isFramed: boolean, options: LogsContainerOptions): Promise<void> {
    const { id, callback, signal, tail, timestamps, since } = options;
    const query = {
      follow: true,
      stdout: true,
      stderr: true,
      tail,
      timestamps,
      since: since && toUnixSeconds(since),
    };
    const stream = await client.openLog(id, query, signal);

    let isFirst = true;
    const text = new PacedText(stream, {
      onData: data => {
        // Who has cancelled the stream doesn't want what was still waiting.
        if (signal?.aborted) return undefined;
        if (isFirst) callback('first-message', '');
        isFirst = false;
        return callback('data', data);
      },
      onEnd: () => callback('end', ''),
    });
    const decoders = { stdout: new StringDecoder('utf-8'), stderr: new StringDecoder('utf-8') };
    const write = (kind: OutputKind, content: Buffer): void => text.write(decoders[kind].write(content));
    const frames = new OutputFrames(write);

    stream.on('data', (chunk: Buffer) => (isFramed ? frames.write(chunk) : write('stdout', chunk)));
    stream.on('close', () => {
      for (const decoder of Object.values(decoders)) text.write(decoder.end());
      text.end();
    });
    stream.resume();
  }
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
