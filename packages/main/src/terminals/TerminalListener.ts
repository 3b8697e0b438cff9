/** Hears what a program in a terminal prints. */
export interface TerminalListener {
  /** May answer with a promise, to get no more before it is kept. */
  onData(text: string): unknown;
  onError(error: string): unknown;
  onEnd(): unknown;
}
