/*
 * Passes named events to the page over a single channel, and to listeners within the main process.
 * The listeners hear each event at once, while the page's copy may have to wait in a list. That
 * list is worked off at dom-ready, at startListening and before the next event that can be
 * delivered. Nobody reports when the system becomes ready, so it is asked at each of these
 * moments.
 */
import { API_SENDER_CHANNEL, type ApiSender } from '@velkor-desktop/core-api/api-sender';
import type { DialogEvents } from '@velkor-desktop/core-api/bridge/dialogEvents';
import type { PageEvents } from '@velkor-desktop/core-api/bridge/events';
import type { Disposable } from '@velkor-desktop/core-api/events/Disposable';
import { EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';
import type { Page } from '@velkor-desktop/shell/Page';
import { toPageData } from './toPageData.ts';

/** What the page shows on request. Its frame listens to these, which is there later than the page. */
const FRAME_EVENTS: Record<
  | keyof DialogEvents
  | 'navigate'
  | 'kubernetes-navigation'
  | 'show-release-notes'
  | 'display-feedback'
  | 'toggle-help-menu'
  | 'toggle-task-manager',
  true
> = {
  'showMessageBox:open': true,
  'showInputBox:add': true,
  'showInputBox:cancel': true,
  'showQuickPick:add': true,
  'showQuickPick:cancel': true,
  'showCustomPick:add': true,
  'showCustomPick:cancel': true,
  navigate: true,
  'kubernetes-navigation': true,
  'show-release-notes': true,
  'display-feedback': true,
  'toggle-help-menu': true,
  'toggle-task-manager': true,
};

/** Sends events to the main window's page, and holds each until the system is ready and the page can hear it. */
export class PageApiSender implements ApiSender {
  readonly #page: Page;
  readonly #isSystemReady: () => boolean;
  readonly #onDidReloadPage = new EventEmitter();
  readonly onDidReloadPage = this.#onDidReloadPage.event;
  readonly #emitters = new Map<string, EventEmitter<readonly unknown[]>>();
  /**
   * In the order of sending. The data is converted only on delivery, so a change made to it
   * meanwhile reaches the page.
   */
  #held: [name: string, data: readonly unknown[]][] = [];
  /**
   * Once true it stays so: with a new load only the frame's listening starts over.
   */
  #pageReady: boolean;
  #frameListens = false;

  constructor(page: Page, isSystemReady: () => boolean) {
    this.#page = page;
    this.#isSystemReady = isSystemReady;
    // A page that loaded earlier may send no further dom-ready. The address is needed as well,
    // since a page that was never given one isn't loading either.
    this.#pageReady = page.getURL() !== '' && !page.isLoading();
    page.on('dom-ready', () => {
      console.log('PluginSystem: received dom-ready event from the UI');
      this.#pageReady = true;
      // Read before it is cleared, since it tells a reload from a first load. Clearing it before
      // the flush keeps the frame's events held until the new frame calls startListening.
      const hasShown = this.#frameListens;
      this.#frameListens = false;
      this.#flush();
      if (hasShown) this.#onDidReloadPage.fire();
    });
  }

  /** The page's frame is there. It has to say so again after each load. */
  startListening(): void {
    this.#frameListens = true;
    this.#flush();
  }

  send<Name extends keyof PageEvents>(name: Name, ...data: PageEvents[Name]): void {
    if (this.#isHeard(name)) {
      // Older events go first. Some may still be held although they could be delivered, if the
      // system became ready after the last flush.
      this.#flush();
      this.#deliver(name, data);
    } else {
      this.#held.push([name, data]);
    }
    // Runs whether the page got the event or not, and with the data as it was passed, functions
    // included.
    this.#emitters.get(name)?.fire(data);
  }

  receive<Name extends keyof PageEvents>(
    name: Name,
    listener: (...data: PageEvents[Name]) => void,
  ): Disposable {
    // Listeners of a name share one emitter, which stays in the map after the last of them is
    // disposed of.
    const emitter = this.#emitters.get(name) ?? new EventEmitter<readonly unknown[]>();
    this.#emitters.set(name, emitter);
    // An event travels through the emitter as one array, which is spread into the listener's
    // arguments again here.
    return emitter.event(data => Reflect.apply(listener, undefined, data));
  }

  #isHeard(name: string): boolean {
    // The type of the table demands an entry for each dialog event, so a new one doesn't compile
    // until it is listed there.
    return this.#pageReady && this.#isSystemReady() && (this.#frameListens || !(name in FRAME_EVENTS));
  }

  #flush(): void {
    const due = this.#held.filter(([name]) => this.#isHeard(name));
    if (due.length === 0) return;
    // Taken off the list before delivery, so that nothing goes out twice. With color-updated and
    // showInputBox:add held and no frame listening, the first goes and the second stays.
    this.#held = this.#held.filter(([name]) => !this.#isHeard(name));
    // For a destroyed page the due events are dropped, not kept.
    if (this.#page.isDestroyed()) return;
    console.log(`Delayed startup, flushing ${due.length} events`);
    for (const [name, data] of due) this.#deliver(name, data);
  }

  #deliver(name: string, data: readonly unknown[]): void {
    // Asked again for each event, as the page may go away between two of them.
    if (!this.#page.isDestroyed()) this.#page.send(API_SENDER_CHANNEL, name, ...data.map(toPageData));
  }
}
