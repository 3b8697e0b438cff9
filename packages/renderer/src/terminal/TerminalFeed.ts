/** What a feed needs of a terminal. */
export interface FedTerminal {
  readonly cols: number;
  readonly rows: number;
  readonly options: { readonly scrollback?: number };
  write(text: string, callback: () => void): void;
}

interface Piece {
  text: string;
  lines: number;
}

/** The terminal takes a piece in one go, so it must be done with it well before the next frame. */
const PIECE_LENGTH = 64 * 1024;
const RESET_COLORS = '\x1b[m';
/** Empties the terminal, which then follows the newest lines again. A log has no cursor. */
const RESET = '\x1bc\x1b[?25l';

/**
 * Writes a log into a terminal. Text that comes faster than the terminal takes it waits here, and of that only the lines
 * that the terminal could still show are kept: the others would have scrolled out of it before anyone saw them.
 */
export class TerminalFeed {
  #waiting: Piece[] = [];
  #waitingLines = 0;
  #isWriting = false;
  #isHeld = false;

  constructor(private readonly terminal: FedTerminal) {}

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

  /** Lets what comes wait, or go on. */
  hold(isHeld: boolean): void {
    this.#isHeld = isHeld;
    this.#writeNext();
  }

  clear(): void {
    this.#waiting = [];
    this.#waitingLines = 0;
    this.#isHeld = false;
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
    if (this.#isWriting || this.#isHeld) return;
    const piece = this.#waiting.shift();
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
