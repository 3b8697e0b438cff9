/** Somebody else's server sends more than there can be to read. Who asks again by himself would get as much again. */
export class TooLargeError extends Error {
  override readonly name = 'TooLargeError';

  constructor() {
    super('The answer is too large');
  }
}

/** Each piece takes memory, however little is in it, and so counts at least so many bytes. */
const SMALLEST_PIECE = 1000;

/** Counts what a server sends: that need not have an end. */
export class SizeLimit {
  #left: number;

  /** @param bytes of one answer, or of several together */
  constructor(bytes: number) {
    this.#left = bytes;
  }

  /** Fails when that was too much. */
  count(bytes: number): void {
    this.#left -= Math.max(bytes, SMALLEST_PIECE);
    if (this.#left < 0) throw new TooLargeError();
  }

  /** Hands on what comes until that is too much, and then ends it. */
  async *apply<Piece extends { length: number }>(answer: AsyncIterable<Piece>): AsyncGenerator<Piece> {
    for await (const piece of answer) {
      this.count(piece.length);
      yield piece;
    }
  }
}
