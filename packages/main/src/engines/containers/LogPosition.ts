const HEAD_SIZE = 512;

/**
 * How far a log was read. When the engine gives it again from its beginning, only what is new comes out; of a log that begins
 * differently by then, since the engine has dropped its oldest lines, everything does.
 */
export class LogPosition {
  #head = Buffer.alloc(0);
  #furthest = 0;
  #current = 0;

  /** What follows is the log from its beginning. */
  restart(): void {
    this.#current = 0;
  }

  takeNew(piece: Buffer): Buffer {
    const start = this.#current;
    const known = this.#head.subarray(start);
    if (!startAlike(known, piece)) {
      const whole = Buffer.concat([this.#head.subarray(0, start), piece]);
      // A copy: whoever gets the pieces may write into them.
      this.#head = Buffer.from(whole.subarray(0, HEAD_SIZE));
      this.#current = this.#furthest = whole.length;
      return whole;
    }
    if (this.#head.length < HEAD_SIZE && known.length < piece.length) {
      this.#head = Buffer.concat([this.#head.subarray(0, start), piece.subarray(0, HEAD_SIZE - start)]);
    }
    this.#current += piece.length;
    const repeated = Math.max(0, this.#furthest - start);
    this.#furthest = Math.max(this.#furthest, this.#current);
    return piece.subarray(repeated);
  }
}

function startAlike(one: Buffer, other: Buffer): boolean {
  const length = Math.min(one.length, other.length);
  return one.subarray(0, length).equals(other.subarray(0, length));
}
