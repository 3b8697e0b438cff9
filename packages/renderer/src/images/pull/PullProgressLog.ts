import type { ImagePullProgress } from '@velkor-desktop/core-api/image-progress';

/** What the log needs of a terminal. */
export interface ProgressTerminal {
  readonly rows: number;
  write(text: string): void;
  reset(): void;
}

/** A line that went on in the next row would have its place taken by another. */
const DO_NOT_WRAP = '\x1b[?7l';

/** Shows how a pull is going, with a line for each layer that is written again whenever there is news of it. */
export class PullProgressLog {
  #lines: string[] = [];
  readonly #layers = new Map<string, number>();
  #terminal: ProgressTerminal | undefined;
  /** So many lines have left the terminal at its top, where nothing can be written again. */
  #scrolled = 0;

  /** Resets the log for another pull. */
  clear(): void {
    this.#lines = [];
    this.#layers.clear();
    this.#scrolled = 0;
    this.#terminal?.reset();
    this.#terminal?.write(DO_NOT_WRAP);
  }

  /** Shows all lines, and those to come, until the returned function is called. */
  show(terminal: ProgressTerminal): () => void {
    this.#terminal = terminal;
    this.#scrolled = 0;
    terminal.write(DO_NOT_WRAP);
    for (const index of this.#lines.keys()) this.#draw(index);
    return () => {
      this.#terminal = undefined;
    };
  }

  readonly writePullProgress = (progress: ImagePullProgress): void => {
    const { id, status, error } = progress;
    if (!status) {
      for (const line of error?.split('\n') ?? []) this.#draw(this.#lines.push(line) - 1);
      return;
    }
    const index = this.#layers.get(id ?? '') ?? this.#lines.length;
    if (id) this.#layers.set(id, index);
    this.#lines[index] = `${id ? `${id}: ` : ''}${status}${describeAmount(progress)}`;
    this.#draw(index);
  };

  #draw(index: number): void {
    const row = index - this.#scrolled + 1;
    if (!this.#terminal || row < 1) return;
    this.#terminal.write(`\x1b[${row};0H\x1b[2K${this.#lines[index]}\n\r`);
    if (row >= this.#terminal.rows) this.#scrolled++;
  }
}

function describeAmount({ progress, progressDetail: { current, total } = {} }: ImagePullProgress): string {
  if (progress) return ` ${progress}`;
  return current && total ? ` ${Math.round((current / total) * 100)}%` : '';
}
