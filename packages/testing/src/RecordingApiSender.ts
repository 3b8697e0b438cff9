import type { ApiSender } from '@velkor-desktop/core-api/api-sender';
import type { PageEvents } from '@velkor-desktop/core-api/bridge/events';
import { Disposable } from '@velkor-desktop/core-api/events/Disposable';
import { EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';

/** Keeps what is sent to the page, for tests to look at, and calls the main process's own listeners. */
export class RecordingApiSender implements ApiSender {
  readonly sent: { name: keyof PageEvents; data: unknown[] }[] = [];
  readonly #onDidReloadPage = new EventEmitter();
  readonly onDidReloadPage = this.#onDidReloadPage.event;
  readonly #listeners = new Map<string, Set<(...data: never) => void>>();

  send<Name extends keyof PageEvents>(name: Name, ...data: PageEvents[Name]): void {
    this.sent.push({ name, data });
    for (const listener of this.#listeners.get(name) ?? []) {
      Reflect.apply(listener, undefined, data);
    }
  }

  receive<Name extends keyof PageEvents>(
    name: Name,
    listener: (...data: PageEvents[Name]) => void,
  ): Disposable {
    const listeners = this.#listeners.get(name) ?? new Set();
    this.#listeners.set(name, listeners.add(listener));
    return Disposable.create(() => listeners.delete(listener));
  }

  reloadPage(): void {
    this.#onDidReloadPage.fire();
  }

  /** The data of every event of this name, in order. */
  dataOf(name: keyof PageEvents): unknown[] {
    return this.sent.filter(event => event.name === name).map(event => event.data[0]);
  }
}
