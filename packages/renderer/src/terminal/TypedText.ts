import type { ShellTerminal } from './ShellKeeper.ts';

/** What the user types into a terminal. It waits as long as nobody is there to take it: shells take a moment to open. */
export class TypedText {
  readonly #input: { dispose(): void };
  #taker: ((text: string) => void) | undefined;
  #waiting = '';

  constructor(terminal: Pick<ShellTerminal, 'onData'>) {
    this.#input = terminal.onData(text => {
      if (this.#taker) this.#taker(text);
      else this.#waiting += text;
    });
  }

  /** Gives the taker what has waited, too. Without a taker that is forgotten. */
  leadTo(taker: ((text: string) => void) | undefined): void {
    this.#taker = taker;
    const text = this.#waiting;
    this.#waiting = '';
    if (text !== '') taker?.(text);
  }

  dispose(): void {
    this.#input.dispose();
  }
}
