import { containers } from '@velkor-desktop/core-api/bridge/containers';
import type { PageRequests } from '../../ipc/PageRequests.ts';
import type { SendToPage } from '../../ipc/SendToPage.ts';
import { ConfirmedReplies } from '../page/ConfirmedReplies.ts';

/** Opens a terminal and answers with what takes its input. */
type OpenTerminal<Input> = (
  engineId: string,
  containerId: string,
  onData: (text: string) => unknown,
  onError: (error: string) => void,
  onEnd: () => void,
) => Promise<Input>;

/** The open terminals of one operation, by the caller ids of the page. */
export class PageTerminals<Input> {
  readonly #terminals = new Map<number, { input?: Input }>();
  readonly #output: ConfirmedReplies;

  constructor(
    requests: PageRequests,
    private readonly send: SendToPage,
    private readonly operation: 'shellInContainer' | 'attachContainer',
    private readonly openTerminal: OpenTerminal<Input>,
  ) {
    this.#output = new ConfirmedReplies(requests, containers.replyChannel(operation, 'onData'), send);
  }

  async open(engineId: string, containerId: string, callerId: number): Promise<number> {
    const terminal: { input?: Input } = {};
    // A page that has been loaded anew counts its callers from the start again: the terminal before then has no page.
    const isCurrent = (): boolean => this.#terminals.get(callerId) === terminal;
    this.#output.forget(callerId);
    this.#terminals.set(callerId, terminal);
    const tell = (event: string, ...payload: unknown[]): void => {
      if (isCurrent()) this.send(containers.replyChannel(this.operation, event), callerId, ...payload);
    };
    terminal.input = await this.openTerminal(
      engineId,
      containerId,
      text => (isCurrent() ? this.#output.send(callerId, text) : undefined),
      error => tell('onError', error),
      () => {
        tell('onEnd');
        if (!isCurrent()) return;
        this.#output.forget(callerId);
        this.#terminals.delete(callerId);
      },
    );
    return callerId;
  }

  /** Nothing once the terminal has ended. */
  find(callerId: number): Input | undefined {
    return this.#terminals.get(callerId)?.input;
  }
}
