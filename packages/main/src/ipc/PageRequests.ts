import type { Area, HandlersOf } from '@velkor-desktop/core-api/bridge/area';
import { enveloped } from '@velkor-desktop/core-api/bridge/envelope';
import type { Page } from '@velkor-desktop/shell/Page';
import type { PageMessages } from '@velkor-desktop/shell/PageMessages';
import type { IpcHandle } from './IpcHandle.ts';
import type { OneWayRequestRegistrar } from './OneWayRequestRegistrar.ts';
import { toPageData } from './toPageData.ts';

/** Answers the requests of pages, each with an envelope, and only those that a page may make. */
export class PageRequests {
  readonly #messages: PageMessages;
  readonly #mayAsk: (sender: Page, channel: string, args: unknown[]) => boolean;

  constructor(messages: PageMessages, mayAsk: (sender: Page, channel: string, args: unknown[]) => boolean) {
    this.#messages = messages;
    this.#mayAsk = mayAsk;
  }

  readonly ipcHandle: IpcHandle = (channel, handler) => {
    this.#messages.handle(channel, ({ sender }, ...args) =>
      enveloped(async () => {
        if (!this.#mayAsk(sender, channel, args)) throw new Error(`This page may not request ${channel}`);
        return toPageData(await handler(sender, ...args));
      }),
    );
  };

  readonly onOneWayRequest: OneWayRequestRegistrar = (channel, listener) => {
    this.#messages.on(channel, (event, ...args) => {
      if (this.#mayAsk(event.sender, channel, args)) listener(event, ...args);
      else console.warn(`A page sent ${channel}, which it may not`);
    });
  };

  /** As `answer`, for an area of which a part is answered elsewhere. */
  answerSome<A extends Area>(area: A, service: Partial<HandlersOf<A>>): void {
    this.#answer(area, service);
  }

  /**
   * Answers every operation of an area: by the service's method of the same name, or by the function given for it where
   * there is more to do than to forward.
   */
  answer<A extends Area, Own extends Partial<HandlersOf<A>> = Record<never, never>>(
    area: A,
    service: Omit<HandlersOf<A>, keyof Own>,
    own?: Own,
  ): void {
    this.#answer(area, service, own);
  }

  #answer(area: Area, service: object, own?: object): void {
    for (const [operation, declared] of Object.entries(area.operations)) {
      const method = area.method(operation);
      const owner = own && method in own ? own : service;
      const handler: unknown = Reflect.get(owner, method);
      // Nobody answers it: the types demand a handler of `answer` for every operation that is to have one.
      if (typeof handler !== 'function') continue;
      const channel = area.channel(operation);
      const answer = (...args: unknown[]): unknown => Reflect.apply(handler, owner, args);
      if (declared.kind === 'stream' && declared.options.oneWay) {
        this.onOneWayRequest(channel, (_event, ...args) => void answer(...args));
      } else {
        this.ipcHandle(channel, (_sender, ...args) => answer(...args));
      }
    }
  }
}
