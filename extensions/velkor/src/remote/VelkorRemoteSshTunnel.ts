import { createServer, type Socket } from 'node:net';
import type { ProviderConnectionStatus } from '@velkor-desktop/api';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { KnownHosts } from '../ssh/KnownHosts.ts';
import { type SshLogin, SshSession } from '../ssh/SshSession.ts';
import { listenLocally } from './listenLocally.ts';

export interface TunnelOptions extends Omit<SshLogin, 'hostKeys'> {
  knownHostsPath: string;
  /** The engine's socket on the host. */
  remotePath: string;
  /** Where the tunnel begins: a socket, or a pipe on Windows. */
  localPath: string;
}

const RETRY_DELAY = 30_000;

/** Makes the engine socket of another host reachable on this computer, and connects again after a failure. */
export class VelkorRemoteSshTunnel {
  #status: ProviderConnectionStatus = 'unknown';
  #error: string | undefined;
  /** Of the latest `connect`. */
  #connecting = new AbortController();
  #retry: NodeJS.Timeout | undefined;

  constructor(private readonly options: TunnelOptions) {}

  status(): ProviderConnectionStatus {
    return this.#status;
  }

  /** Why there is no connection. */
  get error(): string | undefined {
    return this.#error;
  }

  connect(): void {
    this.#end();
    this.#connecting = new AbortController();
    void this.#attempt(this.#connecting.signal);
  }

  disconnect(): void {
    this.#end();
    this.#status = 'stopped';
  }

  #end(): void {
    this.#connecting.abort();
    clearTimeout(this.#retry);
  }

  async #attempt(signal: AbortSignal): Promise<void> {
    try {
      await this.#serve(signal);
    } catch (error: unknown) {
      if (signal.aborted) return;
      const message = messageOf(error);
      // A host can be out of reach for weeks.
      if (message !== this.#error) console.error('SSH connection error:', error);
      this.#error = message;
      this.#retry = setTimeout(() => void this.#attempt(signal), RETRY_DELAY);
    }
  }

  /** Goes on for as long as the session, and always fails in the end. */
  async #serve(signal: AbortSignal): Promise<never> {
    const { localPath, host } = this.options;
    const session = await this.#logIn(signal);
    // Either side may have said all while the other still talks.
    const server = createServer({ allowHalfOpen: true }, socket => void this.#forward(socket, session));
    server.on('error', error => console.error('Server error:', error));
    try {
      await this.#findEngine(session);
      this.#status = 'unknown';
      await listenLocally(server, localPath);
      this.#status = 'started';
      this.#error = undefined;
      const error = await session.ended;
      this.#status = 'stopped';
      throw new Error(`The connection to ${host} is lost${error ? `: ${error.message}` : ''}`, {
        cause: error,
      });
    } finally {
      server.close();
      session.close();
    }
  }

  async #logIn(signal: AbortSignal): Promise<SshSession> {
    const { knownHostsPath, remotePath: _, localPath: __, ...login } = this.options;
    try {
      const hostKeys = await KnownHosts.read(knownHostsPath);
      return await SshSession.open({ ...login, hostKeys }, signal);
    } catch (error: unknown) {
      if (!signal.aborted) this.#status = 'stopped';
      const { username, host } = login;
      throw new Error(`Can't log in to ${username}@${host}: ${messageOf(error)}`, { cause: error });
    }
  }

  /** The host may be there, and its engine not. */
  async #findEngine(session: SshSession): Promise<void> {
    const { remotePath, host } = this.options;
    try {
      const channel = await session.connectTo(remotePath);
      channel.destroy();
    } catch (error: unknown) {
      this.#status = 'stopped';
      const advice = "Start it there, or correct the connection's address";
      throw new Error(`No engine answers at ${remotePath} on ${host}. ${advice}. ${messageOf(error)}`, {
        cause: error,
      });
    }
  }

  async #forward(socket: Socket, session: SshSession): Promise<void> {
    socket.on('error', error => this.#logSocketError('local', error));
    const channel = await session.connectTo(this.options.remotePath).catch(() => undefined);
    if (!channel || socket.destroyed) {
      channel?.destroy();
      socket.destroy();
      return;
    }
    channel.on('error', (error: Error) => this.#logSocketError('remote', error));
    socket.on('close', () => channel.destroy());
    channel.on('close', () => socket.end());
    socket.pipe(channel).pipe(socket);
  }

  #logSocketError(side: 'local' | 'remote', error: Error): void {
    const { host, port, username } = this.options;
    const message = `Velkor ssh tunnel ${side} socket error using configuration`;
    console.error(message, { host, port, username }, error);
  }
}
