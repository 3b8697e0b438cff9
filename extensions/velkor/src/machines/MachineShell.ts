/*
 * Connects to an SSH server, opens a shell there and passes its output, errors and end on as
 * events. The constructor starts #run, which lives as long as the shell does; write and resize act
 * on the channel that #run stores once the shell is open. One abort signal, shared by close and
 * #run, ends the session.
 */
import { once } from 'node:events';
import {
  EventEmitter,
  type ProviderConnectionShellAccessData,
  type ProviderConnectionShellAccessError,
  type ProviderConnectionShellAccessSession,
  type ProviderConnectionShellDimensions,
} from '@velkor-desktop/api';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import type { ClientChannel } from 'ssh2';
import { type SshLogin, SshSession } from '../ssh/SshSession.ts';

/** A shell that runs on an SSH server. */
export class MachineShell implements ProviderConnectionShellAccessSession {
  readonly #onData = new EventEmitter<ProviderConnectionShellAccessData>();
  readonly onData = this.#onData.event;
  readonly #onError = new EventEmitter<ProviderConnectionShellAccessError>();
  readonly onError = this.#onError.event;
  readonly #onEnd = new EventEmitter<void>();
  readonly onEnd = this.#onEnd.event;

  readonly #closing = new AbortController();
  #channel: ClientChannel | undefined;
  #dimensions: ProviderConnectionShellDimensions | undefined;

  constructor(login: SshLogin) {
    // Not awaited: #run catches a failed connection itself and tells it through onError.
    void this.#run(login);
  }

  write(data: string): void {
    // Input that comes before the shell is open is dropped, whereas the size is kept for later.
    this.#channel?.write(data);
  }

  resize(dimensions: ProviderConnectionShellDimensions): void {
    this.#dimensions = dimensions;
    this.#channel?.setWindow(dimensions.rows, dimensions.cols, 0, 0);
  }

  /** Nothing is heard of the shell any more. */
  close(): void {
    this.#closing.abort();
    for (const emitter of [this.#onData, this.#onError, this.#onEnd]) emitter.dispose();
  }

  async #run(login: SshLogin): Promise<void> {
    try {
      const session = await SshSession.open(login, this.#closing.signal);
      const channel = await session.openShell();
      this.#channel = channel;
      // The terminal mostly has its size before there is a shell.
      if (this.#dimensions) this.resize(this.#dimensions);
      // Keeps a character whole when its bytes arrive in two chunks.
      channel.setEncoding('utf-8');
      channel.on('data', (data: string) => this.#onData.fire({ data }));
      // Also rejects when the channel emits an error first, which then reaches onError below.
      await once(channel, 'close');
    } catch (error: unknown) {
      this.#onError.fire({ error: messageOf(error) });
    }
    // Runs after a failure as well, so onError is followed by onEnd.
    this.#closing.abort();
    this.#onEnd.fire();
  }
}
