import type { PageStream } from '../ipc/PageStreams.ts';
import type { TerminalListener } from './TerminalListener.ts';

/** The terminals that the page shows, by its caller ids. */
export class PageTerminals<Terminal> {
  readonly #terminals = new Map<number, Terminal>();

  /** Answers with the caller id, which the page uses for its input. */
  async open(
    callerId: number,
    { send, signal }: PageStream<TerminalListener>,
    open: (listener: TerminalListener) => Terminal | Promise<Terminal>,
  ): Promise<number> {
    let hasEnded = false;
    const forget = (): void => {
      hasEnded = true;
      this.#terminals.delete(callerId);
    };
    const terminal = await open({
      onData: text => send('onData', text),
      onError: error => send('onError', error),
      onEnd: () => {
        if (!signal.aborted) forget();
        return send('onEnd');
      },
    });
    if (hasEnded || signal.aborted) return callerId;
    this.#terminals.set(callerId, terminal);
    signal.addEventListener('abort', forget, { once: true });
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
