import { settleLine } from './settleLine.ts';

/** A program that never ends its line must not fill the memory. */
const MAXIMUM_LINE = 64 * 1024;
const RESET_COLORS = '\x1b[m';

/** Puts a prefix before each line of a log. Only whole lines come out, so that those of several logs don't mix. */
export class PrefixedLines {
  #rest = '';

  constructor(private readonly prefix: string) {}

  add(text: string): string {
    const lines = (this.#rest + text).split('\n');
    const rest = lines.pop() ?? '';
    const isTooLong = rest.length >= MAXIMUM_LINE;
    if (isTooLong) lines.push(rest);
    this.#rest = isTooLong ? '' : rest;
    return lines.map(line => `${this.prefix}${settleLine(line)}${RESET_COLORS}\n`).join('');
  }

  /** The last line, if it has no end. */
  finish(): string {
    return this.#rest === '' ? '' : this.add('\n');
  }
}
