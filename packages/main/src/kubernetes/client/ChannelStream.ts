import { Duplex } from 'node:stream';
import type { WebSocket } from 'ws';

/** The other side is asked for a sign of life so often, and given up after so many questions without an answer. */
const PING_PAUSE = 10_000;
const MOST_UNANSWERED = 3;
/** A program that reads nothing is sent at least so many bytes before the way to it is full. */
const WAY_TO_PROGRAM = 65_536;

export interface ChannelOptions {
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
  #written = 0;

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
    this.#endWhenDead();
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
    this.#written += chunk.length;
    this.#socket.send(frame(this.#input, chunk), callback);
  }

  override _destroy(error: Error | null, callback: (error?: Error | null) => void): void {
    // A paused connection wouldn't hear of its end.
    this.#socket.resume();
    this.#socket.close();
    callback(error);
  }

  /** The system takes minutes to notice that a connection has died, and what is typed meanwhile is lost. */
  #endWhenDead(): void {
    const socket = this.#socket;
    let unanswered = 0;
    let read = 0;
    const timer = setInterval(() => {
      // Nothing is heard of one that is held up on this side.
      if (socket.isPaused) return;
      // What a program doesn't read holds up the answers behind it.
      const isHeldUp = this.#written - read > WAY_TO_PROGRAM;
      if (unanswered >= MOST_UNANSWERED && !isHeldUp) return socket.terminate();
      unanswered++;
      socket.ping(String(this.#written));
      // Pings don't count as use, and what isn't used for hours is ended over there.
      socket.send(Buffer.alloc(0));
    }, PING_PAUSE);
    socket.on('pong', written => {
      unanswered = 0;
      read = Number(written);
    });
    socket.on('message', () => {
      unanswered = 0;
    });
    socket.on('close', () => clearInterval(timer));
  }
}

function frame(channel: number, content: Buffer): Buffer {
  return Buffer.concat([Buffer.of(channel), content]);
}
