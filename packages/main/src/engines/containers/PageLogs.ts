/*
 * Ties log streams to the callers of the page. Each call of open puts an abort controller into the
 * map, and it marks the caller's current stream: text goes on to ConfirmedReplies only while that
 * same controller is there. Opening under an id in use aborts the stream before and takes its
 * place, and the end event clears the entry.
 */
import type { HandlersOf } from '@velkor-desktop/core-api/bridge/area';
import { containers } from '@velkor-desktop/core-api/bridge/containers';
import type { PageRequests } from '../../ipc/PageRequests.ts';
import type { SendToPage } from '../../ipc/SendToPage.ts';
import type { CancellationTokenRegistry } from '../../tasks/CancellationTokenRegistry.ts';
import { createAbortControllerOnCancellationToken } from '../../tasks/createAbortControllerOnCancellationToken.ts';
import { ConfirmedReplies } from '../page/ConfirmedReplies.ts';
import type { ContainerLogs } from './ContainerLogs.ts';

type LogsHandler = HandlersOf<typeof containers>['logsContainer'];

/** The logs that the page follows, by its caller ids. */
export class PageLogs {
  readonly #streams = new Map<number, AbortController>();
  readonly #replies: ConfirmedReplies;

  constructor(
    requests: PageRequests,
    send: SendToPage,
    private readonly logs: Pick<ContainerLogs, 'logsContainer'>,
    private readonly cancellationTokenRegistry: CancellationTokenRegistry,
  ) {
    this.#replies = new ConfirmedReplies(requests, containers.replyChannel('logsContainer', 'onData'), send);
  }

  readonly open: LogsHandler = ({ onDataId: callerId, containerId: id, cancellableTokenId, ...options }) => {
    const abortController =
      createAbortControllerOnCancellationToken(this.cancellationTokenRegistry, cancellableTokenId) ??
      new AbortController();
    // A page that has been loaded anew counts its callers from the start again: the stream before then has no page.
    this.#streams.get(callerId)?.abort();
    this.#replies.forget(callerId);
    // This has to come before logsContainer, or the callback would find another controller, or
    // none, and drop the first text.
    this.#streams.set(callerId, abortController);
    return this.logs.logsContainer({
      ...options,
      id,
      abortController,
      callback: (event, text) => {
        // An aborted stream may still call back. Its late text is dropped, and its end can't
        // remove the entry of the stream that replaced it.
        if (this.#streams.get(callerId) !== abortController) return undefined;
        const taken = this.#replies.send(callerId, event, text);
        if (event !== 'end') return taken;
        this.#streams.delete(callerId);
        return this.#replies.forget(callerId);
      },
    });
  };
}
