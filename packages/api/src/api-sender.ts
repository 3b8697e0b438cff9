import type { PageEvents } from './bridge/events.ts';
import type { Disposable } from './events/Disposable.ts';

/** Sends named events to the page, and at once to the listeners that the main process has for them. */
export interface ApiSender {
  send<Name extends keyof PageEvents>(name: Name, ...data: PageEvents[Name]): void;
  receive<Name extends keyof PageEvents>(
    name: Name,
    listener: (...data: PageEvents[Name]) => void,
  ): Disposable;
}

/** Under this symbol the container holds the `ApiSender`. */
export const ApiSenderType = Symbol.for('ApiSender');
