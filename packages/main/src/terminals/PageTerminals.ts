import type { PageStream } from '../ipc/PageStreams.ts';
import type { TerminalListener } from './TerminalListener.ts';

/** The terminals that the page shows, by its caller ids. */
export class PageTerminals<Terminal> {
  readonly #terminals = new Map<number, Terminal>();

  /** Takes what becomes of a terminal whose page has been loaded anew. */
  constructor(private readonly leave: (terminal: Terminal) => void = () => {}) {}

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
      this.#terminals.set(callerId, terminal);
      const onReload = (): void => {
        if (this.take(callerId) === terminal) this.leave(terminal);
      };
      signal.addEventListener('abort', onReload, { once: true });
    }
    return callerId;
  }

  /** Nothing once the terminal has ended. */
  find(callerId: number): Terminal | undefined {
    return this.#terminals.get(callerId);
  }

  /** Finds it for the last time. */
  take(callerId: number): Terminal | undefined {
    const terminal = this.find(callerId);
    this.#terminals.delete(callerId);
    return terminal;
  }
}
