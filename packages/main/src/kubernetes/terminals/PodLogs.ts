import type { Readable } from 'node:stream';
import { setTimeout as sleep } from 'node:timers/promises';
import type { V1Pod } from '@kubernetes/client-node';
import type { KubernetesScope } from '@velkor-desktop/core-api/kubernetes-context';
import { BatchedText } from '../../async/BatchedText.ts';
import type { UsageTracker } from '../../telemetry/UsageTracker.ts';
import { ClusterError } from '../client/ClusterError.ts';
import type { CurrentContext } from '../kubeconfig/CurrentContext.ts';
import type { ResourcePaths } from '../resources/ResourcePaths.ts';
import { TimedLines } from './TimedLines.ts';

const SHORTEST_PAUSE = 1000;
const LONGEST_PAUSE = 30_000;

/** Follows the logs of pods, also when the way to their cluster is interrupted. */
export class PodLogs {
  #stay = new AbortController();

  constructor(
    private readonly current: CurrentContext,
    private readonly paths: ResourcePaths,
    private readonly telemetry: UsageTracker,
  ) {
    current.onDidLeave(() => this.dispose());
  }

  /**
   * Settles when the log is open; the rest goes to the callback, which may answer with a promise to get no more before it is
   * kept.
   */
  async readPodLog(
    podName: string,
    containerName: string,
    scope: KubernetesScope,
    callback: (text: string) => unknown,
    signal: AbortSignal,
  ): Promise<void> {
    this.telemetry.track('kubernetesReadPodLog');
    const { namespace } = this.current.find(scope);
    // It is another one after a new login.
    const getClient = () => this.current.get().client;
    const path = this.paths.objectOf('pods', namespace, podName);
    const end = AbortSignal.any([signal, this.#stay.signal]);
    const lines = new TimedLines();
    const open = () =>
      getClient().stream(`${path}/log`, {
        query: {
          container: containerName,
          follow: true,
          timestamps: true,
          // The cluster takes no fractions of seconds here.
          sinceTime: lines.last ? new Date(lines.last).toISOString().replace(/\.\d+/, '') : undefined,
        },
        signal: end,
      });

    const isRunning = async (): Promise<boolean> => {
      const { status } = await getClient().request<V1Pod>(path, { signal: end });
      const states = [...(status?.containerStatuses ?? []), ...(status?.initContainerStatuses ?? [])];
      return Boolean(states.find(({ name }) => name === containerName)?.state?.running);
    };

    const first = await open();
    const follow = async (): Promise<void> => {
      let stream: Readable | undefined = first;
      while (stream) {
        await deliver(stream, lines, callback, end);
        const isWhole = stream.readableEnded;
        stream = await reopen({ isWhole, isRunning, open, signal: end });
        if (stream) lines.restart();
      }
      // Not every program ends its last line.
      const rest = lines.take('\n');
      if (rest) await callback(rest);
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
  stream.setEncoding('utf8');
  stream.on('data', (piece: string) => text.write(lines.take(piece)));
  stream.on('error', () => {});
  stream.on('close', () => text.end());
  await promise;
}

interface Reopening {
  /** Whether the log was read to its end, and not cut off. */
  isWhole: boolean;
  isRunning: () => Promise<boolean>;
  open: () => Promise<Readable>;
  signal: AbortSignal;
}

/** Nothing when the log has come to its end: it is whole, and the container doesn't run. */
async function reopen({ isWhole, isRunning, open, signal }: Reopening): Promise<Readable | undefined> {
  for (let pause = SHORTEST_PAUSE; ; pause = Math.min(2 * pause, LONGEST_PAUSE)) {
    await sleep(pause, undefined, { signal });
    try {
      if (isWhole && !(await isRunning())) return undefined;
      return await open();
    } catch (error: unknown) {
      if (signal.aborted || (error instanceof ClusterError && error.status === 404)) return undefined;
    }
  }
}
