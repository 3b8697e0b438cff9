const HEADER_SIZE = 8;
const STDERR = 2;
const LINE_END = 0x0a;

/** Which of a program's two outputs something is from. */
export type OutputKind = 'stdout' | 'stderr';

/**
 * Takes apart the frames into which an engine packs a program's outputs: a byte for the kind, three empty ones, four for the
 * size, then the content. Lines that follow one another in the same output come out as one piece, since a log has a frame for
 * each.
 */
export class OutputFrames {
  readonly #header = Buffer.alloc(HEADER_SIZE);
  #headerLength = 0;
  #kind: OutputKind = 'stdout';
  /** How much of the current frame's content is still to come. */
  #missing = 0;
  #isStart = false;

  /** It also hears whether a frame begins with the content. */
  constructor(private readonly onOutput: (kind: OutputKind, content: Buffer, isStart: boolean) => void) {}

  /** Moves the contents together in the chunk's own memory. */
  write(chunk: Buffer): void {
    let start = 0;
    let end = 0;
    const handOver = (): void => {
      if (end === start) return;
      this.onOutput(this.#kind, chunk.subarray(start, end), this.#isStart);
      this.#isStart = false;
      start = end;
    };
    for (let position = 0; position < chunk.length; ) {
      if (this.#missing === 0) {
        const length = chunk.copy(this.#header, this.#headerLength, position);
        position += length;
        this.#headerLength += length;
        if (this.#headerLength < HEADER_SIZE) break;
        this.#headerLength = 0;
        this.#missing = this.#header.readUInt32BE(4);
        const kind = this.#header[0] === STDERR ? 'stderr' : 'stdout';
        if (kind !== this.#kind || chunk[end - 1] !== LINE_END) {
          handOver();
          this.#isStart = true;
        }
        this.#kind = kind;
      } else {
        const next = Math.min(position + this.#missing, chunk.length);
        chunk.copyWithin(end, position, next);
        end += next - position;
        this.#missing -= next - position;
        position = next;
      }
    }
    handOver();
  }
}
