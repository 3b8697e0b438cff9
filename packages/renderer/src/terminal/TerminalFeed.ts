/** What a feed needs of a terminal. */
export interface FedTerminal {
  readonly cols: number;
  readonly rows: number;
  readonly options: { readonly scrollback?: number };
  readonly buffer: { readonly active: { readonly baseY: number; readonly viewportY: number } };
  onScroll(listener: () => void): unknown;
  onResize(listener: () => void): unknown;
  write(text: string, callback: () => void): void;
}

interface Piece {
  text: string;
  lines: number;
}

/** The terminal takes a piece in one go, so it must be done with it well before the next frame. */
const PIECE_LENGTH = 64 * 1024;
const RESET_COLORS = '\x1b[m';
const COLORS = new RegExp(`${RESET_COLORS[0]}\\[[\\d;:]*m`, 'g');
/** Empties the terminal, which then follows the newest lines again. A log has no cursor. */
const RESET = '\x1bc\x1b[?25l';

/**
 * Writes a log into a terminal. Text that comes faster than the terminal takes it waits here, and of that only the lines
 * that the terminal could still show are kept: the others would have scrolled out of it before anyone saw them. So does what comes
 * while somebody reads further up in a full terminal, where each new line takes the oldest one away, and soon those being read.
 */
export class TerminalFeed {
  #waiting: Piece[] = [];
  #waitingLines = 0;
  #isWriting = false;
  /** How many of the waiting pieces go on wherever the reader is. */
  #released = 0;

  constructor(private readonly terminal: FedTerminal) {
    terminal.onScroll(() => this.#writeNext());
    terminal.onResize(() => this.#writeNext());
  }

  /** Of what the terminal keeps, also out of sight. */
  get size(): { rows: number; columns: number } {
    const { cols, rows, options } = this.terminal;
    return { rows: rows + (options.scrollback ?? 0), columns: cols };
  }

  write(text: string): void {
    for (let start = 0; start < text.length; start += PIECE_LENGTH) {
      this.#add(text.slice(start, start + PIECE_LENGTH));
    }
    this.#dropScrolledOut();
    this.#writeNext();
  }

  /** Lets what waits into the terminal if a text is in there, and answers whether it is. */
  async reveal(text: string): Promise<boolean> {
    const waiting = this.#waiting.map(piece => piece.text).join('');
    if (!waiting.replace(COLORS, '').toLowerCase().includes(text.toLowerCase())) return false;
    this.#released = this.#waiting.length;
    this.#writeNext();
    // The terminal takes one text after the other, while still more may come.
    for (let isHandedOver = false; !isHandedOver; ) {
      isHandedOver = this.#released === 0;
      await new Promise<void>(resolve => this.terminal.write('', resolve));
    }
    return true;
  }

  clear(): void {
    this.#waiting = [];
    this.#waitingLines = 0;
    this.#released = 1;
    this.write(RESET);
  }

  #add(text: string): void {
    const lines = countLines(text);
    this.#waitingLines += lines;
    const last = this.#waiting.at(-1);
    if (last && last.text.length + text.length <= PIECE_LENGTH) {
      last.text += text;
      last.lines += lines;
    } else {
      this.#waiting.push({ text, lines });
    }
  }

  #dropScrolledOut(): void {
    const { rows } = this.size;
    let dropped = 0;
    for (const { lines } of this.#waiting) {
      if (this.#waitingLines - lines <= rows) break;
      this.#waitingLines -= lines;
      dropped++;
    }
    if (dropped === 0) return;
    this.#waiting.splice(0, dropped, { text: RESET_COLORS, lines: 0 });
  }

  #writeNext(): void {
    // Each line that scrolls leads here.
    if (this.#isWriting) return;
    const { baseY, viewportY } = this.terminal.buffer.active;
    const isHeld = viewportY !== baseY && baseY === this.terminal.options.scrollback;
    if (isHeld && this.#released === 0) return;
    const piece = this.#waiting.shift();
    this.#released = piece ? Math.max(0, this.#released - 1) : 0;
    if (!piece) return;
    this.#waitingLines -= piece.lines;
    this.#isWriting = true;
    this.terminal.write(piece.text, () => {
      this.#isWriting = false;
      this.#writeNext();
    });
  }
}

function countLines(text: string): number {
  let lines = 0;
  for (let end = text.indexOf('\n'); end >= 0; end = text.indexOf('\n', end + 1)) lines++;
  return lines;
}
