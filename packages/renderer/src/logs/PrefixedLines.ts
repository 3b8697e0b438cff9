/** A program that never ends its line must not fill the memory. */
const MAXIMUM_LINE = 64 * 1024;

/** Puts a prefix before each line of a log. Only whole lines come out, so that those of several logs don't mix. */
export class PrefixedLines {
  #rest = '';

  constructor(private readonly prefix: string) {}

  add(text: string): string {
    const end = text.lastIndexOf('\n') + 1;
    if (end === 0 && this.#rest.length + text.length < MAXIMUM_LINE) {
      this.#rest += text;
      return '';
    }
    const lines = this.#rest + (text.slice(0, end) || `${text}\n`);
    this.#rest = end === 0 ? '' : text.slice(end);
    // Who goes back to the start of the line writes over the prefix.
    return this.prefix + lines.replace(/\r(?![\r\n])|\n(?!$)/g, start => start + this.prefix);
  }

  /** The last line, if it has no end. */
  finish(): string {
    return this.#rest === '' ? '' : this.add('\n');
  }
}
