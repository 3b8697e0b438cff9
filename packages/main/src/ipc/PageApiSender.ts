import { API_SENDER_CHANNEL, type ApiSender } from '@velkor-desktop/core-api/api-sender';
import type { PageEvents } from '@velkor-desktop/core-api/bridge/events';
import type { Disposable } from '@velkor-desktop/core-api/events/Disposable';
import { EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';
import type { Page } from '@velkor-desktop/shell/Page';
import { toPageData } from './toPageData.ts';

/** Sends events to the main window's page, and holds them until both the page and the system are ready. */
export class PageApiSender implements ApiSender {
  readonly #page: Page;
  readonly #isSystemReady: () => boolean;
  readonly #emitters = new Map<string, EventEmitter<readonly unknown[]>>();
  #held: [name: string, data: readonly unknown[]][] = [];
  #pageReady: boolean;

  constructor(page: Page, isSystemReady: () => boolean) {
    this.#page = page;
    this.#isSystemReady = isSystemReady;
    this.#pageReady = page.getURL() !== '' && !page.isLoading();
    page.on('dom-ready', () => {
      console.log('PluginSystem: received dom-ready event from the UI');
      this.#pageReady = true;
      this.#flush();
    });
  }

  send<Name extends keyof PageEvents>(name: Name, ...data: PageEvents[Name]): void {
    if (this.#isReady()) {
      this.#flush();
      this.#deliver(name, data);
    } else {
      this.#held.push([name, data]);
    }
    this.#emitters.get(name)?.fire(data);
  }

  receive<Name extends keyof PageEvents>(
    name: Name,
    listener: (...data: PageEvents[Name]) => void,
  ): Disposable {
    const emitter = this.#emitters.get(name) ?? new EventEmitter<readonly unknown[]>();
    this.#emitters.set(name, emitter);
    return emitter.event(data => Reflect.apply(listener, undefined, data));
  }

  #isReady(): boolean {
    return this.#pageReady && this.#isSystemReady();
  }

  #flush(): void {
    if (!this.#isReady() || this.#held.length === 0) return;
    const held = this.#held;
    this.#held = [];
    if (this.#page.isDestroyed()) return;
    console.log(`Delayed startup, flushing ${held.length} events`);
    for (const [name, data] of held) this.#deliver(name, data);
  }

  #deliver(name: string, data: readonly unknown[]): void {
    if (!this.#page.isDestroyed()) this.#page.send(API_SENDER_CHANNEL, name, ...data.map(toPageData));
  }
}
