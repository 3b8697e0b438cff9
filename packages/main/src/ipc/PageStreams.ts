import { PAGE_OPENED_CHANNEL } from '@velkor-desktop/core-api/api-sender';
import type { Area } from '@velkor-desktop/core-api/bridge/area';
import { endsStream, type ListenerOf } from '@velkor-desktop/core-api/bridge/operation';
import type { PageRequests } from './PageRequests.ts';
import type { SendToPage } from './SendToPage.ts';

/** The names of an area's operations after which the main process goes on sending. */
export type StreamName<A extends Area> = {
  [Name in keyof A['operations'] & string]: A['operations'][Name] extends { kind: 'stream' } ? Name : never;
}[keyof A['operations'] & string];

type PayloadOf<Callback> = Callback extends (...payload: infer Payload) => unknown ? Payload : never;

/** What the main process sends to one caller of the page. */
export interface PageStream<Listener> {
  /**
   * Calls the listener of this event in the page. Where the operation is declared as confirmed, the promise settles when the
   * page has taken the message, so that fast output doesn't pile up on its way. It never rejects, and once the page has gone
   * nothing is sent.
   */
  send<Event extends keyof Listener & string>(
    event: Event,
    ...payload: PayloadOf<Listener[Event]>
  ): Promise<void>;
  /**
   * Aborted with the last message, or when the page was loaded anew: what only serves its view ends then, a task goes on.
   */
  readonly signal: AbortSignal;
}

/** Answers streams of the main window's page, each by the caller id that came with its request. */
export class PageStreams {
  #page = new AbortController();
  /** What waits for the page to take its messages, by channel and caller id. */
  readonly #waiting = new Map<string, (() => void)[]>();
  readonly #confirmedChannels = new Set<string>();

  constructor(
    private readonly requests: Pick<PageRequests, 'onOneWayRequest'>,
    private readonly sendToPage: SendToPage,
  ) {
    requests.onOneWayRequest(PAGE_OPENED_CHANNEL, () => this.#startAnew());
  }

  /** `streams.open(images, 'pullImage', callerId).send('onData', progress)` */
  open<A extends Area, Name extends StreamName<A>>(
    area: A,
    name: Name,
    callerId: number,
  ): PageStream<ListenerOf<A['operations'][Name]>>;
  open(
    area: Area,
    name: string,
    callerId: number,
  ): PageStream<Record<string, (...payload: unknown[]) => void>> {
    const operation = area.operations[name];
    const options = operation?.kind === 'stream' ? operation.options : {};
    const end = new AbortController();
    // A page that has been loaded anew counts its callers from the start again, so the id alone doesn't tell them apart.
    const signal = AbortSignal.any([this.#page.signal, end.signal]);
    return {
      signal,
      send: async (event, ...payload) => {
        if (signal.aborted) return;
        const channel = area.replyChannel(name, event);
        if (endsStream(options, event, payload)) end.abort();
        const taken = options.confirmed ? this.#confirmation(channel, callerId) : undefined;
        try {
          this.sendToPage(channel, callerId, ...payload);
        } catch (error: unknown) {
          console.error(`Unable to send ${channel} to the page`, error);
          return;
        }
        await taken;
      },
    };
  }

  #startAnew(): void {
    this.#page.abort();
    this.#page = new AbortController();
    for (const resolve of [...this.#waiting.values()].flat()) resolve();
    this.#waiting.clear();
  }

  #confirmation(channel: string, callerId: number): Promise<void> {
    if (!this.#confirmedChannels.has(channel)) {
      this.#confirmedChannels.add(channel);
      this.requests.onOneWayRequest(channel, (_event, id) => this.#confirm(`${channel} ${id}`));
    }
    const { promise, resolve } = Promise.withResolvers<void>();
    const key = `${channel} ${callerId}`;
    const waiting = this.#waiting.get(key) ?? [];
    this.#waiting.set(key, waiting);
    waiting.push(resolve);
    return promise;
  }

  #confirm(key: string): void {
    const waiting = this.#waiting.get(key);
    waiting?.shift()?.();
    if (waiting?.length === 0) this.#waiting.delete(key);
  }
}
