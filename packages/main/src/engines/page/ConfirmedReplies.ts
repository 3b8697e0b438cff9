import type { PageRequests } from '../../ipc/PageRequests.ts';
import type { SendToPage } from '../../ipc/SendToPage.ts';

/**
 * Sends output to the page on one channel. Each promise settles when the page has taken the message, so that a fast log
 * doesn't pile up on its way to a slow terminal.
 */
export class ConfirmedReplies {
  readonly #pending = new Map<number, (() => void)[]>();

  constructor(
    requests: Pick<PageRequests, 'onOneWayRequest'>,
    private readonly channel: string,
    private readonly sendToPage: SendToPage,
  ) {
    requests.onOneWayRequest(channel, (_event, callerId) => {
      if (typeof callerId === 'number') this.#pending.get(callerId)?.shift()?.();
    });
  }

  send(callerId: number, ...payload: unknown[]): Promise<void> {
    const { promise, resolve } = Promise.withResolvers<void>();
    const pending = this.#pending.get(callerId) ?? [];
    pending.push(resolve);
    this.#pending.set(callerId, pending);
    this.sendToPage(this.channel, callerId, ...payload);
    return promise;
  }

  /** Nothing more is expected of this caller. */
  forget(callerId: number): void {
    for (const resolve of this.#pending.get(callerId) ?? []) resolve();
    this.#pending.delete(callerId);
  }
}
