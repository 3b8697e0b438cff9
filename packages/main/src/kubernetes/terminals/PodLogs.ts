import type { Readable } from 'node:stream';
import { finished } from 'node:stream/promises';
import { setTimeout as sleep } from 'node:timers/promises';
import type { KubernetesScope } from '@velkor-desktop/core-api/kubernetes-context';
import { BatchedText } from '../../async/BatchedText.ts';
import { OutputText } from '../../engines/containers/OutputText.ts';
import type { UsageTracker } from '../../host/UsageTracker.ts';
import { MOST_ROWS } from '../../terminals/getScrollback.ts';
import { ClusterError } from '../client/ClusterError.ts';
import type { CurrentContext } from '../kubeconfig/CurrentContext.ts';
import type { ResourcePaths } from '../resources/ResourcePaths.ts';
import { awaitRun } from './awaitRun.ts';
import { TimedLines } from './TimedLines.ts';

const SHORTEST_PAUSE = 1000;
const LONGEST_PAUSE = 10_000;

/** The pod is gone, or the user may no longer see it. */
const FINAL = [403, 404];

/** Follows the logs of pods through each run of their containers, also when the way to their cluster is interrupted. */
export class PodLogs {
  #stay = new AbortController();

  constructor(
    private readonly current: CurrentContext,
    private readonly paths: ResourcePaths,
    private readonly telemetry: UsageTracker,
    private readonly getScrollback: () => number,
  ) {
    current.onDidLeave(() => this.dispose());
  }

  /** The newest lines that there are by now, each after its time: as many as a terminal keeps. */
  async readPast(podName: string, containerName: string, scope: KubernetesScope): Promise<string> {
    const { client, namespace } = this.current.find(scope);
    const path = this.paths.objectOf('pods', namespace, podName);
    const query = { container: containerName, timestamps: true, tailLines: this.getScrollback() + MOST_ROWS };
    const stream = await client.stream(`${path}/log`, { query, signal: this.#stay.signal });
    let text = '';
    takeText(stream, piece => {
      text += piece;
    });
    await finished(stream);
    return text;
  }

  /**
   * Settles when the log is open; the rest goes to the callback, which may answer with a promise to get no more before it is
   * kept.
   * @param after the time of a line that is known, like all before it
   */
  async readPodLog(
    podName: string,
    containerName: string,
    scope: KubernetesScope,
    callback: (text: string) => unknown,
    signal: AbortSignal,
    after?: string,
  ): Promise<void> {
    this.telemetry.track('kubernetesReadPodLog');
    const { namespace } = this.current.find(scope);
    // It is another one after a new login.
    const getClient = () => this.current.get().client;
    const path = this.paths.objectOf('pods', namespace, podName);
    const end = AbortSignal.any([signal, this.#stay.signal]);
    const lines = new TimedLines(after);
    const open = () =>
      getClient().stream(`${path}/log`, {
        query: {
          container: containerName,
          follow: true,
          timestamps: true,
          // Earlier ones would scroll out of the terminal at once, and can be many.
          tailLines: this.getScrollback() + MOST_ROWS,
          // The cluster takes no fractions of seconds here.
          sinceTime: lines.last ? new Date(lines.last).toISOString().replace(/\.\d+/, '') : undefined,
        },
        signal: end,
      });

    const first = await open();
    const follow = async (): Promise<void> => {
      let restarts = 0;
      const openNextRun = async (): Promise<Readable | undefined> => {
        const container = { namespace, podName, containerName };
        const run = await awaitRun(getClient(), this.paths, container, restarts, end);
        if (run === undefined) return undefined;
        const stream = await open();
        restarts = run;
        return stream;
      };
      let stream: Readable | undefined = first;
      while (stream) {
        await deliver(stream, lines, callback, end);
        const isWhole = stream.readableEnded;
        // Not every program ends its last line.
        const rest = isWhole ? lines.take('\n') : '';
        if (rest) await callback(rest);
        stream = await reopen(isWhole ? openNextRun : open, end);
        if (stream) lines.restart();
      }
    };
    follow().catch((error: unknown) => {
      if (!end.aborted) console.warn(`The log of ${podName} has ended`, error);
    });
  }

  /** Ends all that are followed. */
  dispose(): void {
    this.#stay.abort();
    this.#stay = new AbortController();
  }
}

/** Settles at the end of the stream, whatever it is. */
async function deliver(
  stream: Readable,
  lines: TimedLines,
  callback: (text: string) => unknown,
  signal: AbortSignal,
): Promise<void> {
  const { promise, resolve } = Promise.withResolvers<void>();
  const text = new BatchedText(stream, {
    onData: data => (signal.aborted ? undefined : callback(data)),
    onEnd: resolve,
  });
  takeText(stream, piece => text.write(lines.take(piece)));
  stream.on('error', () => {});
  stream.on('close', () => text.end());
  await promise;
}

/** Some clusters leave a log in the frames that a pod's machine gets from its containers. */
function takeText(stream: Readable, onText: (text: string) => void): void {
  let output: OutputText | undefined;
  stream.on('data', (chunk: Buffer) => {
    output ??= new OutputText(isMultiplexedLogChunk(chunk), onText);
    output.write(chunk);
  });
}

/** A frame begins with one byte for the kind of output and three empty ones, a line with its time. */
const isMultiplexedLogChunk = (chunk: Buffer): boolean => chunk.subarray(1, 4).equals(Buffer.alloc(3));

/** Tries until it succeeds. Nothing when there is no more to come. */
async function reopen(
  open: () => Promise<Readable | undefined>,
  signal: AbortSignal,
): Promise<Readable | undefined> {
  for (let pause = SHORTEST_PAUSE; ; pause = Math.min(2 * pause, LONGEST_PAUSE)) {
    await sleep(pause, undefined, { signal });
    try {
      return await open();
    } catch (error: unknown) {
      const isFinal = error instanceof ClusterError && FINAL.includes(error.status ?? 0);
      if (signal.aborted || isFinal) return undefined;
    }
  }
}
