/**
 * The page reaches the main process through operations. Each is declared once, in the file of its area, with what the
 * page passes and gets; the page's functions, the request handlers and the fakes of tests are all made from there.
 */

type Arguments = readonly unknown[];

declare const types: unique symbol;

/**
 * `Page` and `Result`: what the page passes and gets; `Wire` and `Answer`: what the request carries to the main process,
 * and what that answers.
 */
interface Typed<Page extends Arguments, Result, Wire extends Arguments, Answer = Result> {
  readonly [types]?: { page: (args: Page) => void; result: Result; wire: Wire; answer: Answer };
}

/** The function that the page gets for an operation. */
export type PageFunction<O> =
  O extends Typed<infer Page, infer Result, infer _Wire, infer _Answer>
    ? (...args: [...Page]) => Promise<Result>
    : never;

/** What the main process owes an operation; `never` where nothing is to answer it. */
export type Handler<O> =
  O extends Typed<infer _Page, infer _Result, infer Wire, infer Answer>
    ? [Answer] extends [never]
      ? never
      : (...args: [...Wire]) => Answer | Promise<Answer>
    : never;

/** One question, one answer. */
export interface RequestOperation<
  Page extends Arguments,
  Result,
  Wire extends Arguments = Page,
  Answer = Result,
> extends Typed<Page, Result, Wire, Answer> {
  readonly kind: 'request';
  readonly name: string | undefined;
  /** Turns the page's arguments into those of the request, where they differ: a default, another order. */
  readonly wire?: (...args: Page) => Wire;
  /** The page gets the reply as it comes: in its envelope, so that a failure never rejects, or answered without one. */
  readonly reply?: 'enveloped' | 'plain';
}

/** What the main process can call in the page while a stream is open, by event. */
export type StreamListener = Record<string, (...payload: never[]) => void>;

/** A request after which the main process goes on sending. */
export interface StreamOperation<
  Page extends Arguments,
  Result,
  Wire extends Arguments,
  Listener extends StreamListener,
> extends Typed<Page, Result, Wire> {
  readonly kind: 'stream';
  readonly name: string | undefined;
  readonly open: (...args: Page) => { listener: Listener; request: (callerId: number) => Wire };
  readonly options: StreamOptions;
}

export interface StreamOptions {
  /** The operation's own name in its channel, where it isn't the function's. */
  name?: string;
  /** Operations that name the same family share its counter and, as the start of their replies' channels, its name. */
  family?: string;
  /** The channel of an event's replies, where it isn't the start given above, a hyphen and the event. */
  replies?: Readonly<Record<string, string>>;
  /** The counter's first caller id; 1 when not given. */
  firstId?: number;
  /**
   * When the listener can be forgotten: once the request is settled, or after a message for which this answers true.
   * The events `onEnd` and `onClose` always end a stream.
   */
  until?: 'settled' | ((event: string, ...payload: unknown[]) => boolean);
  /**
   * The bridge answers each message with its caller id, on the same channel, once the listener has taken it. A listener that
   * returns a promise has taken it when that settles.
   */
  confirmed?: boolean;
  /** The request is a one-way message, which has no reply: the page's promise settles when the stream has ended. */
  oneWay?: boolean;
}

/** What the main process can send for a stream operation. */
export type ListenerOf<O> = O extends { readonly open: (...args: never) => { listener: infer Listener } }
  ? Listener
  : never;

const LAST_EVENTS = ['onEnd', 'onClose'];

/** Whether nothing more follows a message of a stream. */
export function endsStream({ until }: StreamOptions, event: string, payload: unknown[]): boolean {
  return LAST_EVENTS.includes(event) || (typeof until === 'function' && until(event, ...payload));
}

/** A function that the bridge itself answers, with or without a request of its own making. */
export interface BridgedOperation<Page extends Arguments, Result, Wire extends Arguments, Answer>
  extends Typed<Page, Result, Wire, Answer> {
  readonly kind: 'bridged';
  readonly name: string | undefined;
}

/** An operation of any arguments: those are `never`, since only a caller that knows the operation can call it. */
export type Operation =
  | RequestOperation<never, unknown, Arguments>
  | StreamOperation<never, unknown, Arguments, StreamListener>
  | BridgedOperation<never, unknown, Arguments, unknown>;

interface RequestOptions<Page extends Arguments, Wire extends Arguments> {
  name?: string;
  wire?: (...args: Page) => Wire;
  reply?: 'enveloped' | 'plain';
}

/** `request<[id: string], void>()`; with a name where the channel's differs from the function's. */
export function request<Page extends Arguments, Result, Wire extends Arguments = Page, Answer = Result>(
  options: string | RequestOptions<Page, Wire> = {},
): RequestOperation<Page, Result, Wire, Answer> {
  const { name, wire, reply } = typeof options === 'string' ? { name: options } : options;
  return { kind: 'request', name, wire, reply };
}

/**
 * `stream<Result>()((…page arguments) => ({ listener, request }), options)`: the listener calls back into the page, the
 * request carries the caller id in place of the callbacks.
 */
export function stream<Result>() {
  return <Page extends Arguments, const Wire extends Arguments, Listener extends StreamListener>(
    open: (...args: Page) => { listener: Listener; request: (callerId: number) => Wire },
    options: StreamOptions = {},
  ): StreamOperation<Page, Result, Wire, Listener> => ({ kind: 'stream', name: options.name, open, options });
}

export function bridged<Page extends Arguments, Result, Wire extends Arguments = Page, Answer = Result>(
  name?: string,
): BridgedOperation<Page, Result, Wire, Answer> {
  return { kind: 'bridged', name };
}
