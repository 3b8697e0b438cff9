/*
 * Connects a bridge script with the main process on one side and the page's own scripts on the
 * other. What goes to the main process is an encoded list that starts with its kind; what comes
 * back is decoded and sorted by kind in `#receive`, to channel listeners, embedded views or a
 * waiting request. The page is reached through a linked element, by calls that name the function
 * to run there.
 */
import type { BridgeHost } from './BridgeHost.ts';
import { type BridgeConnection, LINK_EVENT } from './bridgeConnection.ts';
import { linkWorlds, type WorldLink } from './linkWorlds.ts';
import { reportOutcomes } from './reportOutcomes.ts';
import { decode, encode } from './wire.ts';

/** The bridge's end of the line to a main process that drives a browser. */
export class BrowserBridgeHost implements BridgeHost {
  readonly isFlatpak: boolean;
  readonly #connection: BridgeConnection;
  readonly #page: WorldLink;
  readonly #listeners = new Map<string, ((...args: unknown[]) => void)[]>();
  /**
   * Requests that still wait for a reply, by number. The number, not the channel, ties a reply to
   * its request, so several may wait on one channel.
   */
  readonly #requests = new Map<number, PromiseWithResolvers<unknown>>();
  #lastRequest = 0;
  /**
   * The function that `embedViews` returns in the page. It stays undefined when the page may not
   * show views.
   */
  #tellView: unknown;

  constructor(connection: BridgeConnection) {
    this.#connection = connection;
    this.isFlatpak = connection.isFlatpak;
    this.#page = linkToPage();
    // Messages come in batches and are handled in their order.
    connection.hear = messages => {
      for (const message of messages) this.#receive(decode(message));
    };
    if (connection.showsViews) {
      this.#tellView = this.#page.call('embedViews', (...view: unknown[]) => this.#tell('view', ...view));
    }
  }

  publish(entries: Record<string, unknown>): void {
    this.#page.call('publishInPage', reportOutcomes(entries));
  }

  invoke(channel: string, ...args: unknown[]): Promise<unknown> {
    const request = Promise.withResolvers<unknown>();
    // Stored before the request goes out, so that a reply finds it however soon it comes.
    this.#requests.set(++this.#lastRequest, request);
    this.#tell('request', this.#lastRequest, channel, ...args);
    return request.promise;
  }

  send(channel: string, ...args: unknown[]): void {
    this.#tell('message', channel, ...args);
  }

  on(channel: string, listener: (...args: unknown[]) => void): void {
    const listeners = this.#listeners.get(channel) ?? [];
    this.#listeners.set(channel, listeners);
    listeners.push(listener);
  }

  onPageConsole(listener: Parameters<BridgeHost['onPageConsole']>[0]): void {
    this.#page.call('watchPageConsole', listener);
  }

  #tell(...message: unknown[]): void {
    this.#connection.tell(encode(message));
  }

  /**
   * For example, `['message', 'note', 1]` calls the listeners of `note` with 1, and `['result', 3,
   * 'x']` resolves request 3 with 'x'.
   */
  #receive([kind, target, ...values]: unknown[]): void {
    if (kind === 'message') {
      for (const listener of this.#listeners.get(String(target)) ?? []) callSafely(listener, values);
    } else if (kind === 'view' && typeof this.#tellView === 'function') {
      this.#tellView(target, ...values);
    } else {
      // The entry goes with its first reply; a reply to an unknown number has no effect.
      const request = this.#requests.get(Number(target));
      this.#requests.delete(Number(target));
      if (kind === 'result') request?.resolve(values[0]);
      else request?.reject(values[0]);
    }
  }
}

/** A listener that throws must not keep the next message from its listeners. */
function callSafely(listener: (...args: unknown[]) => void, values: unknown[]): void {
  try {
    listener(...values);
  } catch (error) {
    // Reports the error as an uncaught one, without interrupting the loop over the listeners.
    reportError(error);
  }
}

/**
 * The page's own script context waits for this event from the time before its first script: from then on the two share an
 * element that no other script can get.
 */
function linkToPage(): WorldLink {
  // Never added to the document, so a search of the page doesn't find it.
  const element = document.createElement('i');
  // The page has nothing to call here by itself, hence the empty answer; it calls back through
  // functions that it was given.
  const link = linkWorlds(element, { incoming: 'bridge', outgoing: 'page' }, () => undefined);
  // An event's `relatedTarget` hands over the element itself, where the data of a custom event
  // would be copied.
  document.dispatchEvent(new MouseEvent(LINK_EVENT, { relatedTarget: element }));
  return link;
}
