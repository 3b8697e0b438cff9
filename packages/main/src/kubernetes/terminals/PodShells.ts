import { once } from 'node:events';
import { StringDecoder } from 'node:string_decoder';
import type { V1Pod, V1Status } from '@kubernetes/client-node';
import type { KubernetesScope } from '@velkor-desktop/core-api/kubernetes-context';
import { BatchedText } from '../../async/BatchedText.ts';
import type { TerminalProcess, TerminalView } from '../../terminals/KeptTerminal.ts';
import { KeptTerminals } from '../../terminals/KeptTerminals.ts';
import { ShellNumber } from '../../terminals/ShellNumber.ts';
import { hangUpCommand, shellCommand } from '../../terminals/shellCommand.ts';
import type { TerminalListener } from '../../terminals/TerminalListener.ts';
import { type ChannelOptions, ChannelStream } from '../client/ChannelStream.ts';
import { ClusterError } from '../client/ClusterError.ts';
import type { CurrentContext, Place } from '../kubeconfig/CurrentContext.ts';
import type { ResourcePaths } from '../resources/ResourcePaths.ts';

const PROTOCOLS = ['v5.channel.k8s.io', 'v4.channel.k8s.io'];
const STANDARD_INPUT = 0;
const STANDARD_OUTPUT = 1;
const STATUS = 3;
const SIZE = 4;

/** The shells in the pods of the current context and namespace. They go on while the page shows something else. */
export class PodShells {
  #terminals: KeptTerminals;

  constructor(
    private readonly current: CurrentContext,
    private readonly paths: ResourcePaths,
    private readonly getScrollback: () => number,
  ) {
    this.#terminals = new KeptTerminals(getScrollback);
    current.onDidLeave(() => this.asyncDispose());
  }

  /** Leads the viewer to the container's shell, and opens one unless it still runs. */
  async open(
    podName: string,
    containerName: string,
    scope: KubernetesScope,
    viewer: TerminalListener,
  ): Promise<TerminalView> {
    const path = this.paths.objectOf('pods', scope.namespace, podName);
    const { metadata } = await this.current.forApplication(scope).client.request<V1Pod>(path);
    // The user may have gone elsewhere since.
    const place = this.current.forApplication(scope);
    const terminals = this.#terminals;
    // Another pod may have had the same name before.
    const key = JSON.stringify([metadata?.uid, containerName]);
    return terminals.open(key, viewer, listener =>
      openShell(place, path, containerName, {
        ...listener,
        onEnd: async () => {
          await listener.onEnd();
          if (await isLeaving(place, path, metadata?.uid)) await terminals.forget(key);
        },
      }),
    );
  }

  /** Ends all shells. */
  async asyncDispose(): Promise<void> {
    const former = this.#terminals;
    this.#terminals = new KeptTerminals(this.getScrollback);
    await former.asyncDispose();
  }
}

async function openShell(
  { client }: Place,
  podPath: string,
  container: string,
  { onData, onEnd }: TerminalListener,
): Promise<TerminalProcess> {
  const run = async (command: string[], terminal: boolean, onMessage?: ChannelOptions['onMessage']) => {
    const query = { container, command, stdin: terminal, stdout: true, tty: terminal };
    const socket = await client.connect(`${podPath}/exec`, PROTOCOLS, { query });
    return new ChannelStream(socket, { input: STANDARD_INPUT, output: STANDARD_OUTPUT, onMessage });
  };
  const decoder = new StringDecoder('utf-8');
  let hasEnded = false;
  const stream = await run(shellCommand, true, (channel, content) => {
    if (channel !== STATUS) return;
    hasEnded = true;
    text.write(describeFailure(JSON.parse(content.toString())));
  });
  const text = new BatchedText(stream, { onData, onEnd });
  const number = new ShellNumber();
  stream.on('data', (chunk: Buffer) => text.write(number.take(decoder.write(chunk))));
  stream.on('error', error => console.warn('The connection to a shell in a pod has broken', error));
  stream.on('close', () => {
    // The next shell would look like this one, but knows nothing of what was set here.
    if (!hasEnded) text.write('\r\nThe connection to this shell was lost.\r\n');
    text.end();
  });
  const resize = (Width: number, Height: number): void =>
    stream.send(SIZE, JSON.stringify({ Width, Height }));
  resize(80, 60);
  return {
    write: data => void stream.write(data),
    resize,
    end: async () => {
      if (stream.destroyed) return;
      // A shell outlives its terminal's connection.
      if (number.value) await once((await run(hangUpCommand(number.value), false)).resume(), 'close');
      stream.destroy();
    },
  };
}

/** Why no shell could be started. That one has ended, with whatever code, is seen anyway. */
function describeFailure({ status, reason, message }: V1Status): string {
  return status === 'Failure' && reason !== 'NonZeroExitCode' && message ? `${message}\r\n` : '';
}

/** Whether the pod is gone, or is about to go. */
async function isLeaving({ client }: Place, path: string, uid: string | undefined): Promise<boolean> {
  try {
    const { metadata } = await client.request<V1Pod>(path);
    return metadata?.uid !== uid || metadata?.deletionTimestamp !== undefined;
  } catch (error: unknown) {
    return error instanceof ClusterError && error.status === 404;
  }
}
