/*
 * Runs operations that answer with messages over time. `start` takes the next caller id of a
 * family, registers the stream under it, listens on a reply channel for each event, and only then
 * sends the request. Incoming messages find their stream by caller id, until an ending event, a
 * failed request or a reply that settles the stream removes it.
 */
import type { Area } from '@velkor-desktop/core-api/bridge/area';
import { unwrap } from '@velkor-desktop/core-api/bridge/envelope';
import { endsStream, type Operation, type StreamListener } from '@velkor-desktop/core-api/bridge/operation';
import type { BridgeHost } from '@velkor-desktop/shell/bridge/BridgeHost';

type StreamOperation = Extract<Operation, { kind: 'stream' }>;

interface OpenStream {
  readonly listener: StreamListener;
  readonly end: () => void;
}

/** Caller ids of one counter, with the streams that still expect messages. */
interface Family {
  nextId: number;
  readonly open: Map<number, OpenStream>;
}

/** Starts streams and hands what the main process sends for a caller id to that caller. */
export class Streams {
  readonly #host: BridgeHost;
  readonly #families = new Map<string, Family>();
  readonly #heard = new Set<string>();

  constructor(host: BridgeHost) {
    this.#host = host;
  }

  async start(area: Area, name: string, operation: StreamOperation, args: unknown[]): Promise<unknown> {
    // Operations that name one family share its counter, so their ids stay distinct on a common
    // reply channel. Without a family the operation counts alone, from 1 by default.
    const { family: familyName = area.channel(name), firstId = 1, until, oneWay } = operation.options;
    const family = this.#families.get(familyName) ?? { nextId: firstId, open: new Map() };
    this.#families.set(familyName, family);

    const { listener, request } = Reflect.apply(operation.open, undefined, args);
    const callerId = family.nextId++;
    const { promise: ended, resolve: end } = Promise.withResolvers<void>();
    // Before the request goes out: the main process may send before it replies.
    family.open.set(callerId, { listener, end });
    for (const event of Object.keys(listener)) {
      this.#hear(area.replyChannel(name, event), event, family, operation);
    }

    const channel = area.channel(name);
    if (oneWay) {
      this.#host.send(channel, ...request(callerId));
      // No reply comes for a one-way request, so the caller waits for the ending event.
      return ended;
    }
    try {
      const result = unwrap(await this.#host.invoke(channel, ...request(callerId)));
      if (until === 'settled') family.open.delete(callerId);
      return result;
    } catch (error: unknown) {
      family.open.delete(callerId);
      throw error;
    }
  }

  #hear(channel: string, event: string, family: Family, operation: StreamOperation): void {
    // One host listener serves all streams of a channel; a second would deliver each message
    // twice. It keeps the options of the operation that came first.
    if (this.#heard.has(channel)) return;
    this.#heard.add(channel);
    this.#host.on(channel, (callerId, ...payload) => {
      if (typeof callerId !== 'number') return;
      const stream = family.open.get(callerId);
      const deliver = stream?.listener[event];
      let taken: unknown;
      try {
        taken = deliver && Reflect.apply(deliver, undefined, payload);
      } finally {
        // Also for a listener that is gone: the main process waits.
        if (operation.options.confirmed) {
          const confirm = (): void => this.#host.send(channel, callerId);
          Promise.resolve(taken).then(confirm, confirm);
        }
        // Runs even if the listener threw. Later messages with this id find no stream.
        if (stream && endsStream(operation.options, event, payload)) {
          family.open.delete(callerId);
          stream.end();
        }
      }
    });
  }
}
