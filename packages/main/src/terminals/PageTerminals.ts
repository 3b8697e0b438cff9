import type { PageStream } from '../ipc/PageStreams.ts';
import type { TerminalListener } from './TerminalListener.ts';

/** The terminals that the page shows, by its caller ids. */
export class PageTerminals<Terminal> {
  readonly #terminals = new Map<number, { terminal: Terminal; tellEnd: () => void }>();

  /** Takes what becomes of a terminal that the page no longer shows. */
  constructor(private readonly leave: (terminal: Terminal) => void) {}

  /** Answers with the caller id, which the page uses for its input. */
  async open(
    callerId: number,
    { send, signal }: PageStream<TerminalListener>,
    open: (listener: TerminalListener) => Terminal | Promise<Terminal>,
  ): Promise<number> {
    let hasEnded = false;
    const terminal = await open({
      onData: text => send('onData', text),
      onError: error => send('onError', error),
      onEnd: () => {
        hasEnded = true;
        // The next page counts its callers from the start again.
        if (!signal.aborted) this.#terminals.delete(callerId);
        return send('onEnd');
      },
    });
    if (signal.aborted) {
      this.leave(terminal);
    } else if (!hasEnded) {
      this.#terminals.set(callerId, { terminal, tellEnd: () => send('onEnd') });
      signal.addEventListener('abort', () => this.close(callerId), { once: true });
    }
    return callerId;
  }

  /** Nothing once the terminal has ended. */
  find(callerId: number): Terminal | undefined {
    return this.#terminals.get(callerId)?.terminal;
  }

  /** The page no longer shows it. */
  close(callerId: number): void {
    const shown = this.#terminals.get(callerId);
    if (!shown) return;
    this.#terminals.delete(callerId);
    this.leave(shown.terminal);
    // Until then the bridge keeps the page's callbacks, and with them all that the page has shown.
    shown.tellEnd();
  }
}
