/** Takes the process number that a shell prints in its first line out of what is shown. */
export class ShellNumber {
  value: string | undefined;
  /** What came so far, until it is clear what it is. */
  #beginning: string | undefined = '';

  /** Answers with what is to be shown of the output. */
  take(text: string): string {
    if (this.#beginning === undefined) return text;
    this.#beginning += text;
    const [line = '', value] = /^(\d+)\r?\n/.exec(this.#beginning) ?? [];
    if (value === undefined && /^\d*\r?$/.test(this.#beginning)) return '';
    this.value = value;
    // Without a shell, the engine says why in its place.
    const shown = this.#beginning.slice(line.length);
    this.#beginning = undefined;
    return shown;
  }
}
