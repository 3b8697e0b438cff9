import type { Readable } from 'node:stream';
import { setTimeout as sleep } from 'node:timers/promises';
import type { V1Pod } from '@kubernetes/client-node';
import type { KubernetesScope } from '@velkor-desktop/core-api/kubernetes-context';
import { TooLargeError } from '@velkor-desktop/system/SizeLimit';
import { followLog, readLog } from '../../engines/containers/followLog.ts';
import { LogText } from '../../engines/containers/LogText.ts';
import type { UsageTracker } from '../../host/UsageTracker.ts';
import { MOST_ROWS } from '../../terminals/getScrollback.ts';
import { ClusterError } from '../client/ClusterError.ts';
import type { CurrentContext } from '../kubeconfig/CurrentContext.ts';
import type { ResourcePaths } from '../resources/ResourcePaths.ts';
import { awaitRun, findStatus } from './awaitRun.ts';

const SHORTEST_PAUSE = 1000;
const LONGEST_PAUSE = 10_000;

/** The pod is gone, or the user may no longer see it. */
const REFUSALS = [403, 404];
/** A node or server that has just started answers so for a moment, too. */
const FINAL_REFUSAL = 5;

/** A connection that has died without a word is silent, as a program is that has nothing to say. */
const LONGEST_SILENCE = 90_000;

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
    const { client, namespace } = this.current.forUser(scope);
    const path = this.paths.objectOf('pods', namespace, podName);
    const query = { container: containerName, timestamps: true, tailLines: this.getScrollback() + MOST_ROWS };
    const stream = await client.stream(`${path}/log`, { query, signal: this.#stay.signal });
    return readLog(stream, new LogText({ isOneRun: true, keepsTimes: true, endsLines: true }));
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
    const { namespace } = this.current.forUser(scope);
    const getClient = () => this.current.forApplication().client;
    const path = this.paths.objectOf('pods', namespace, podName);
    const end = AbortSignal.any([signal, this.#stay.signal]);
    const text = new LogText({ isOneRun: true, after, endsLines: true });
    const begin = new Date().toISOString();
    const read = (query: object): Promise<Readable> =>
      getClient().stream(`${path}/log`, {
        query: { container: containerName, timestamps: true, ...query },
        signal: end,
      });
    let stream: Readable | undefined;
    const open = async (previous = false): Promise<Readable> => {
      stream = await read({
        previous,
        follow: !previous,
        // Earlier ones would scroll out of the terminal at once, and can be many.
        tailLines: this.getScrollback() + MOST_ROWS,
        // The cluster takes no fractions of seconds here.
        sinceTime: text.last && new Date(text.last).toISOString().replace(/\.\d+/, ''),
      });
      return stream;
    };

    let restarts = 0;
    const openNextRun = async (): Promise<Readable | undefined> => {
      const container = { namespace, podName, containerName };
      const run = await awaitRun(getClient(), this.paths, container, restarts, end);
      if (run === undefined) return undefined;
      const next = await open();
      restarts = run;
      return next;
    };
    /** A run that has ended while the connection was broken has mostly said why. */
    const openRest = async (): Promise<Readable> => {
      const pod = await getClient().request<V1Pod>(path, { signal: end });
      const lastEnd = findStatus(pod, containerName)?.lastState?.terminated?.finishedAt;
      // It is told in whole seconds.
      if (!lastEnd || new Date(lastEnd).getTime() + 1000 <= Date.parse(text.last ?? begin)) return open();
      // The current run is next, whichever that is.
      restarts = -1;
      return open(true).catch(() => open());
    };

    const first = await open();
    const silence = setInterval(async () => {
      try {
        const lastLine = await read({ tailLines: 1 });
        if (await readLog(lastLine, new LogText({ isOneRun: true, after: text.last }))) stream?.destroy();
      } catch {
        // It is asked for again the next time.
      }
    }, LONGEST_SILENCE);
    followLog({
      stream: first,
      text,
      onText: piece => {
        silence.refresh();
        return callback(piece);
      },
      signal: end,
      reopen: isWhole => reopen(isWhole ? openNextRun : openRest, end),
    })
      .catch((error: unknown) => {
        if (!end.aborted) console.warn(`The log of ${podName} has ended`, error);
      })
      .finally(() => clearInterval(silence));
  }

  /** Ends all that are followed. */
  dispose(): void {
    this.#stay.abort();
    this.#stay = new AbortController();
  }
}

/** Tries until it succeeds. Nothing when there is no more to come. */
async function reopen(
  open: () => Promise<Readable | undefined>,
  signal: AbortSignal,
): Promise<Readable | undefined> {
  let refusals = 0;
  for (let pause = SHORTEST_PAUSE; ; pause = Math.min(2 * pause, LONGEST_PAUSE)) {
    await sleep(pause, undefined, { signal });
    try {
      return await open();
    } catch (error: unknown) {
      const isRefused = error instanceof ClusterError && REFUSALS.includes(error.status ?? 0);
      refusals = isRefused ? refusals + 1 : 0;
      if (signal.aborted || refusals === FINAL_REFUSAL || error instanceof TooLargeError) return undefined;
    }
  }
}
