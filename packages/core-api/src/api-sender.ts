import type { PageEvents } from './bridge/events.ts';
import type { Disposable } from './events/Disposable.ts';
import type { Event } from './events/EventEmitter.ts';

/** Sends named events to the page, and at once to the listeners that the main process has for them. */
export interface ApiSender {
  send<Name extends keyof PageEvents>(name: Name, ...data: PageEvents[Name]): void;
  receive<Name extends keyof PageEvents>(
    name: Name,
    listener: (...data: PageEvents[Name]) => void,
  ): Disposable;
  /** The page has been loaded anew, and what it showed on request is gone. */
  readonly onDidReloadPage: Event<void>;
}

/** The channel that carries every event to the page, as its name and data. */
export const API_SENDER_CHANNEL = 'api-sender';

/** On this channel the bridge says that a page has been loaded, before the page can ask for anything. */
export const PAGE_OPENED_CHANNEL = 'page:opened';

/** On this channel the main process says that it closes the page, and the bridge that the page has handed over what it held. */
export const PAGE_CLOSING_CHANNEL = 'page:closing';

/** Under this symbol the container holds the `ApiSender`. */
export const ApiSenderType = Symbol.for('ApiSender');
