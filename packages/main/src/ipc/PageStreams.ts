import { PAGE_OPENED_CHANNEL } from '@velkor-desktop/core-api/api-sender';
import type { Area } from '@velkor-desktop/core-api/bridge/area';
import { endsStream, type ListenerOf } from '@velkor-desktop/core-api/bridge/operation';
import type { PageRequests } from './PageRequests.ts';
import type { SendToPage } from './SendToPage.ts';

/** The names of an area's operations after which the main process goes on sending. */
type StreamName<A extends Area> = {
  [Name in keyof A['operations'] & string]: A['operations'][Name] extends { kind: 'stream' } ? Name : never;
}[keyof A['operations'] & string];

type ListenerIn<A extends Area, Name extends string> = ListenerOf<A['operations'][Name]>;

/** What the main process sends to one caller of the page. */
export interface PageStream<Listener> {
  /**
   * Calls the listener of this event in the page. Where the operation is declared as confirmed, the promise settles when the
   * page has taken the message, so that fast output doesn't pile up on its way. Nothing is sent once the stream has ended.
   */
  send<Event extends keyof Listener & string>(
    event: Event,
    ...payload: Listener[Event] extends (...args: infer Payload) => unknown ? Payload : never
  ): Promise<void>;
  /** Aborted when the page has gone or was loaded anew: what only serves its view ends then, a task goes on. */
  readonly signal: AbortSignal;
  /** The page expects nothing more. The last event of an operation ends its stream by itself. */
  end(): void;
}

class OpenStream {
  readonly abort = new AbortController();
  readonly pending: (() => void)[] = [];
}

/** Answers streams of the main window's page, each by the caller id that came with its request. */
export class PageStreams {
  readonly #open = new Map<string, OpenStream>();
  readonly #confirmed = new Set<string>();

  constructor(
    private readonly requests: Pick<PageRequests, 'onOneWayRequest'>,
    private readonly sendToPage: SendToPage,
  ) {
    // A page that has been loaded anew counts its callers from the start again.
    requests.onOneWayRequest(PAGE_OPENED_CHANNEL, () => this.endAll());
  }

  open<A extends Area, Name extends StreamName<A>>(
    area: A,
    name: Name,
    callerId: number,
  ): PageStream<ListenerIn<A, Name>>;
  open(
    area: Area,
    name: string,
    callerId: number,
  ): PageStream<Record<string, (...payload: unknown[]) => void>> {
    const operation = area.operations[name];
    const options = operation?.kind === 'stream' ? operation.options : {};
    const family = area.replyChannel(name, 'onData');
    const key = `${family} ${callerId}`;
    const stream = new OpenStream();
    this.#open.set(key, stream);
    const end = (): void => {
      if (this.#open.get(key) === stream) this.#open.delete(key);
      for (const resolve of stream.pending.splice(0)) resolve();
    };
    return {
      signal: stream.abort.signal,
      end,
      send: async (event, ...payload) => {
        if (this.#open.get(key) !== stream) return;
        const channel = area.replyChannel(name, event);
        const { promise, resolve } = Promise.withResolvers<void>();
        if (options.confirmed) {
          this.#listenForConfirmations(channel, family);
          stream.pending.push(resolve);
        } else {
          resolve();
        }
        this.sendToPage(channel, callerId, ...payload);
        if (endsStream(options, event, payload)) end();
        await promise;
      },
    };
  }

  /** Ends what serves a page that is no longer there. */
  endAll(): void {
    const streams = [...this.#open.values()];
    this.#open.clear();
    for (const { abort, pending } of streams) {
      abort.abort();
      for (const resolve of pending.splice(0)) resolve();
    }
  }

  #listenForConfirmations(channel: string, family: string): void {
    if (this.#confirmed.has(channel)) return;
    this.#confirmed.add(channel);
    this.requests.onOneWayRequest(channel, (_event, callerId) => {
      this.#open.get(`${family} ${callerId}`)?.pending.shift()?.();
    });
  }
}
