import { createServer, type Server, type Socket } from 'node:net';
import { pipeline } from 'node:stream/promises';
import { setTimeout as sleep } from 'node:timers/promises';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { TooLargeError } from '@velkor-desktop/system/SizeLimit';
import { errorCode } from '../../errors/errorCode.ts';
import { listenOnLocalhost } from '../../ports/listenOnLocalhost.ts';
import { apiPath } from '../client/apiPath.ts';
import { ChannelStream } from '../client/ChannelStream.ts';
import type { ClusterClient } from '../client/ClusterClient.ts';
import { ClusterError } from '../client/ClusterError.ts';
import type { ForwardTarget } from './ForwardTarget.ts';

const PROTOCOLS = ['v4.channel.k8s.io'];
const DATA = 0;

const MOST_TRIES = 3;
/** Where nothing listens, the cluster says so after some hundredths of a second. */
const FIRST_FAILURE = 300;
/** Some programs take only one connection, others serve only one at a time. */
const LONGEST_WAIT_FOR_CLIENT = 30_000;

/** How long a client that has said all it wanted waits for more of the answer. */
const LONGEST_SILENCE = 10_000;

/** Listens at a port of this machine, and leads every connection to the port of a pod. */
export class ForwardServer {
  readonly #sockets = new Set<Socket>();
  #servers: readonly Server[] = [];
  /** The connection that was tried, for the first client. */
  #tried: ChannelStream | undefined;
  /** Where nothing listened. */
  #silentTarget: ForwardTarget | undefined;

  private constructor(
    /** It is another one after a new login. */
    private readonly getClient: () => ClusterClient,
    private target: ForwardTarget,
    private readonly findTarget: (silentPod?: string) => Promise<ForwardTarget>,
    private readonly onDidConnect: (failure?: string) => void,
  ) {}

  /**
   * Fails where no connection can be made.
   * @param findTarget is told which pod gave no answer, for it to find another
   * @param onDidConnect is told of each connection whether it got an answer
   */
  static async listen(
    port: number,
    getClient: () => ClusterClient,
    findTarget: (silentPod?: string) => Promise<ForwardTarget>,
    onDidConnect: (failure?: string) => void,
  ): Promise<ForwardServer> {
    const forward = new ForwardServer(getClient, await findTarget(), findTarget, onDidConnect);
    try {
      await forward.#tryOnce();
      await forward.#open(port);
      return forward;
    } catch (error: unknown) {
      forward.dispose();
      throw error;
    }
  }

  /** Ends the connections too. */
  dispose(): void {
    for (const server of this.#servers) server.close();
    for (const socket of this.#sockets) socket.destroy();
    this.#tried?.destroy();
  }

  async #tryOnce(): Promise<void> {
    const { promise, reject } = Promise.withResolvers<never>();
    const pod = await this.#reachPod(failure => {
      reject(new Error(failure));
      this.onDidConnect(failure);
    });
    this.#tried = pod;
    await Promise.race([promise, sleep(FIRST_FAILURE)]);
    setTimeout(() => this.#tried?.destroy(), LONGEST_WAIT_FOR_CLIENT).unref();
  }

  #takeTried(): ChannelStream | undefined {
    const pod = this.#tried;
    this.#tried = undefined;
    return pod?.writable ? pod : undefined;
  }

  async #open(port: number): Promise<void> {
    try {
      this.#servers = await listenOnLocalhost(port, () =>
        createServer({ allowHalfOpen: true }, socket => this.#serve(socket)),
      );
    } catch (error: unknown) {
      throw new Error(describeListenError(port, error), { cause: error });
    }
    for (const server of this.#servers) {
      server.on('error', error =>
        console.error(`Port forwarding to ${this.target.podName} has failed`, error),
      );
    }
  }

  async #serve(socket: Socket): Promise<void> {
    this.#sockets.add(socket);
    // Without a listener, a connection that is reset would end the application.
    socket.on('error', () => {});
    socket.on('close', () => this.#sockets.delete(socket));
    try {
      const pod = this.#takeTried() ?? (await this.#reachPod(this.onDidConnect));
      pod.once('data', () => this.onDidConnect());
      pod.on('finish', () => hangUpWhenSilent(socket, pod));
      await pipeline(socket, pod, socket);
    } catch (error: unknown) {
      if (socket.destroyed) return;
      console.warn('Unable to forward a connection to a pod', error);
      this.onDidConnect(messageOf(error));
    } finally {
      socket.destroy();
    }
  }

  async #reachPod(onFailure: (failure: string) => void): Promise<ChannelStream> {
    let mayBeReplaced = this.target === this.#silentTarget;
    for (let tries = 1; ; tries++) {
      try {
        // A deployment or a service has other pods.
        if (mayBeReplaced) this.target = await this.findTarget(this.#silentTarget?.podName);
        const { target } = this;
        const pod = await connect(this.getClient(), target, failure => {
          // Some programs break off the connection after their answer. And another connection may have found the same pod anew.
          const isSilent = !pod.readableDidRead && this.target.podName === target.podName;
          if (isSilent) this.#silentTarget = this.target;
          onFailure(failure);
        });
        return pod;
      } catch (error: unknown) {
        if (tries === MOST_TRIES || error instanceof TooLargeError) throw error;
        mayBeReplaced = error instanceof ClusterError && error.status !== undefined;
      }
    }
  }
}

async function connect(
  client: ClusterClient,
  { podName, namespace, port }: ForwardTarget,
  onFailure: (failure: string) => void,
): Promise<ChannelStream> {
  const path = apiPath`/api/v1/namespaces/${namespace}/pods/${podName}/portforward`;
  return new ChannelStream(await client.connect(path, PROTOCOLS, { query: { ports: port } }), {
    input: DATA,
    output: DATA,
    // The number of the port.
    prefix: 2,
    onMessage: (_channel, content) => {
      // Clusters surround it with the ids and programs that they use.
      const isRefused = /connection refused/i.test(String(content));
      const reason = isRefused ? 'nothing listens there.' : String(content).trim();
      onFailure(`Port ${port} of ${podName} gave no answer: ${reason}`);
    },
  });
}

/** The connection to a pod can't be ended in one direction only, and a client that has gone looks like one that waits. */
function hangUpWhenSilent(socket: Socket, pod: ChannelStream): void {
  let written = socket.bytesWritten;
  const check = setInterval(() => {
    if (socket.bytesWritten === written) pod.hangUp();
    written = socket.bytesWritten;
  }, LONGEST_SILENCE);
  pod.on('close', () => clearInterval(check));
}

function describeListenError(port: number, error: unknown): string {
  switch (errorCode(error)) {
    case 'EADDRINUSE':
      return `Port ${port} is already in use.`;
    case 'EACCES':
      return 'Operation requires administrative privileges.';
    default:
      return `Failed to initialize port forwarding server: ${messageOf(error)}`;
  }
}
