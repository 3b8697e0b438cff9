import { setTimeout as sleep } from 'node:timers/promises';

/** About as often as a screen is drawn. */
const INTERVAL = 16;
/** Larger messages cost more for each letter, and keep the page from drawing. */
const MESSAGE_SIZE = 64 * 1024;
/** With such a letter, a text takes twice the memory. Each copy of more than 128 KB costs V8 many times longer. */
const WIDE_LETTER = /[^\0-\xff]/;
/** With so much waiting, the source waits as well. */
const MAXIMUM_WAITING = 16 * MESSAGE_SIZE;

export interface TextReceiver {
  /** May answer with a promise, to get no more before it is kept. */
  onData(text: string): unknown;
  onEnd(): unknown;
}

/** Backpressure for text: hands it on in few, large batches, as fast as the receiver takes them. */
export class BatchedText {
  readonly #waiting: string[] = [];
  #waitingLength = 0;
  #delivery: Promise<void> | undefined;

  constructor(
    private readonly source: { pause(): unknown; resume(): unknown },
    private readonly receiver: TextReceiver,
  ) {}

  /** The first text after a pause goes on at once. */
  write(text: string): void {
    if (text === '') return;
    this.#waiting.push(text);
    this.#waitingLength += text.length;
    if (this.#waitingLength > MAXIMUM_WAITING) this.source.pause();
    this.#delivery ??= this.#deliver();
  }

  /** Tells the receiver of the end once it has all text. */
  async end(): Promise<void> {
    await this.#delivery;
    await guard(() => this.receiver.onEnd());
  }

  /** One message is on its way while the receiver takes the one before. */
  async #deliver(): Promise<void> {
    let taken: Promise<void> | undefined;
    while (this.#waitingLength > 0) {
      const before = taken;
      taken = guard(() => this.receiver.onData(this.#take()));
      await before;
      // What doesn't fill a message waits for more.
      if (this.#waitingLength < MESSAGE_SIZE) await Promise.all([taken, sleep(INTERVAL)]);
    }
    this.#delivery = undefined;
  }

  #take(): string {
    const pieces: string[] = [];
    for (let size = 0; size < MESSAGE_SIZE; ) {
      const piece = this.#waiting.shift();
      if (piece === undefined) break;
      pieces.push(piece);
      size += WIDE_LETTER.test(piece) ? 2 * piece.length : piece.length;
      this.#waitingLength -= piece.length;
    }
    if (this.#waitingLength <= MAXIMUM_WAITING) this.source.resume();
    return pieces.join('');
  }
}

async function guard(call: () => unknown): Promise<void> {
  try {
    await call();
  } catch (error: unknown) {
    console.error('Error in a receiver of output', error);
  }
}
