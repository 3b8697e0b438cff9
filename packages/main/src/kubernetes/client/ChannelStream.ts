import { Duplex } from 'node:stream';
import type { WebSocket } from 'ws';

interface ChannelOptions {
  /** What is written goes there. */
  input: number;
  /** What can be read comes from there. */
  output: number;
  /** Each stream begins with so many bytes that aren't content. */
  prefix?: number;
  /** Gets what comes on other channels. */
  onMessage?: (channel: number, content: Buffer) => void;
}

/**
 * One input and one output among the streams that a pod's connection carries: each message begins with the number of its
 * stream. Neither side gets more than it takes. It ends with the connection.
 */
export class ChannelStream extends Duplex {
  readonly #socket: WebSocket;
  readonly #input: number;

  constructor(socket: WebSocket, { input, output, prefix = 0, onMessage }: ChannelOptions) {
    super();
    this.#socket = socket;
    this.#input = input;
    const begun = new Set<number>();
    socket.on('message', message => {
      if (!Buffer.isBuffer(message)) return;
      const [channel = -1] = message;
      const content = message.subarray(begun.has(channel) ? 1 : 1 + prefix);
      begun.add(channel);
      if (!content.length) return;
      if (channel !== output) onMessage?.(channel, content);
      else if (!this.push(content)) socket.pause();
    });
    socket.on('close', () => {
      this.push(null);
      this.end();
    });
  }

  /** Sends something on another channel. */
  send(channel: number, content: string): void {
    if (this.#socket.readyState === this.#socket.OPEN) {
      this.#socket.send(frame(channel, Buffer.from(content)));
    }
  }

  /** Ends both directions. */
  hangUp(): void {
    this.#socket.close();
  }

  override _read(): void {
    this.#socket.resume();
  }

  override _write(chunk: Buffer, _encoding: BufferEncoding, callback: (error?: Error | null) => void): void {
    this.#socket.send(frame(this.#input, chunk), callback);
  }

  override _destroy(error: Error | null, callback: (error?: Error | null) => void): void {
    // A paused connection wouldn't hear of its end.
    this.#socket.resume();
    this.#socket.close();
    callback(error);
  }
}

function frame(channel: number, content: Buffer): Buffer {
  return Buffer.concat([Buffer.of(channel), content]);
}
