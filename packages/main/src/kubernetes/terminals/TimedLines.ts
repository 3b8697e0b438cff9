const TIME = /^\d{4}-\d\d-\d\dT/;

/**
 * Takes the time off the start of each line of a log. When the log is read again from there on, only what is new comes out.
 */
export class TimedLines {
  #known: string;
  #remark = '';
  #rest = '';

  /** @param last the time of the last line; empty before the first */
  constructor(public last = '') {
    this.#known = last;
  }

  /** What follows begins at the last line's time, or somewhat earlier. */
  restart(): void {
    this.#known = this.last;
    this.#rest = '';
  }

  take(piece: string): string {
    const lines = (this.#rest + piece).split('\n');
    this.#rest = lines.pop() ?? '';
    let text = '';
    for (const line of lines) {
      if (!TIME.test(line)) {
        // It is from the pod's machine, which says why it can't go on, and says so each time it is asked.
        if (!line || line === this.#remark) continue;
        this.#remark = line;
        text += `${line}\n`;
        continue;
      }
      const end = line.indexOf(' ');
      const time = line.slice(0, end);
      if (time <= this.#known) continue;
      this.last = time;
      text += `${line.slice(end + 1)}\n`;
    }
    return text;
  }
}
