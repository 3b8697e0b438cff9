const START = '\x1b]7777;';
const END = '\x07';

/** Prints the shell's process number in the container, in a sequence of which terminals take no notice. */
export const PRINT_SHELL_NUMBER = String.raw`printf '\033]7777;%s\007' $$`;

/** Finds that number in the output. What was typed before the shell was there can come first. */
export class ShellNumber {
  value: string | undefined;
  #held = '';

  /** Answers with what is to be shown of the output. */
  take(text: string): string {
    if (this.value !== undefined) return text;
    const output = this.#held + text;
    this.#held = '';
    const start = output.indexOf(START);
    if (start < 0) return output;
    const end = output.indexOf(END, start);
    if (end < 0) {
      this.#held = output;
      return '';
    }
    const value = output.slice(start + START.length, end);
    if (!/^\d+$/.test(value)) return output;
    this.value = value;
    return output.slice(0, start) + output.slice(end + END.length);
  }
}
