import type { IconSize } from '@velkor-desktop/ui';
import humanizeDuration from 'humanize-duration';
import type { Component } from 'svelte';
import type { Writable } from 'svelte/store';
import AppLogo from '../icons/AppLogo.svelte';
import { eventStoreInfos } from './eventStoreInfos.ts';
import { pastStartupEvents, type StartupEvent } from './startupEvents.ts';
import { throttle } from './throttle.ts';

const BASE_DELAY = 1000;
const DEFAULT_DEBOUNCE = 1.5 * BASE_DELAY;
const DEFAULT_THROTTLE = 5 * BASE_DELAY;
const MAXIMUM_UPDATES = 100;
const KEYS_MARK = '>';
const KEY_SEPARATOR = ',';

type EventName = keyof ReceivedEvents;

/** An event of the main process, or one that counts only for some keys. */
export type EventEntry = EventName | `${EventName}${typeof KEYS_MARK}${string}`;

/** One handled event of a store, as the Troubleshooting page lists it. */
export interface EventFedStoreUpdate {
  name: string;
  args: unknown[];
  date: number;
  skipped: boolean;
  length?: number;
  humanDuration?: string | number;
}

/** What a store tells of itself. */
export interface EventFedStoreInfo {
  name: string;
  iconComponent: Component<{ size?: IconSize }>;
  bufferEvents: EventFedStoreUpdate[];
  size: number;
  clearEvents(): void;
  fetch(...args: unknown[]): Promise<void>;
}

interface EventFedStoreOptions<T> {
  /** By which the store is known in the list of all. */
  name: string;
  store: Writable<T>;
  /**
   * The event of the page that loads it first, at once. By default that is the start of the extensions, which bring what
   * there is to list: what comes before is passed over.
   */
  after?: StartupEvent;
  /** Events of the main process after which it loads again. */
  events?: readonly EventEntry[];
  /** Events of the page itself after which it loads again. */
  pageEvents?: readonly string[];
  load(...args: unknown[]): Promise<T>;
  icon?: EventFedStoreInfo['iconComponent'];
}

/** An event that counts only when its payload's `key` is one of the keys. */
export function keyFilteredEvent(event: EventName, keys: string[]): EventEntry {
  return `${event}${KEYS_MARK}${keys.join(KEY_SEPARATOR)}`;
}

/** Keeps a store current: reloads it after events of the main process and of the page. */
export class EventFedStore<T> {
  debounceTimeoutDelay = 0;
  debounceThrottleTimeoutDelay = 0;

  readonly #options: Required<EventFedStoreOptions<T>>;
  #gathered: ((update: () => Promise<void>) => void) | undefined;
  #debounce: Delay | undefined;
  #throttle: Delay | undefined;
  #loads = 0;
  #publishedLoad = 0;

  constructor(options: EventFedStoreOptions<T>) {
    this.#options = {
      after: 'extensions-already-started',
      events: [],
      pageEvents: [],
      icon: AppLogo,
      ...options,
    };
  }

  setupWithDebounce(debounce = DEFAULT_DEBOUNCE, throttle = DEFAULT_THROTTLE): EventFedStoreInfo {
    this.debounceTimeoutDelay = debounce;
    this.debounceThrottleTimeoutDelay = throttle;
    return this.setup();
  }

  /** For what is large and changes in bursts: the first event is followed at once, those right after it together. */
  setupWithPause(): EventFedStoreInfo {
    this.#gathered = throttle(update => void update());
    return this.setup();
  }

  /** Registers the store and subscribes to its events. */
  setup(): EventFedStoreInfo {
    const { name, after, events, pageEvents, icon } = this.#options;
    const info: EventFedStoreInfo = {
      name,
      iconComponent: icon,
      bufferEvents: [],
      size: 0,
      clearEvents: () => {
        info.bufferEvents.length = 0;
        eventStoreInfos.publish(info);
      },
      fetch: async (...args) => {
        await this.performUpdate(true, info, 'manual', args);
        eventStoreInfos.publish(info);
      },
    };
    eventStoreInfos.register(info);

    const bus: { receive(name: string, listener: (data: unknown) => void): unknown } | undefined =
      window.events;
    for (const entry of events) {
      const mark = entry.indexOf(KEYS_MARK);
      const event = mark < 0 ? entry : entry.slice(0, mark);
      const keys = mark < 0 ? '' : entry.slice(mark + 1);
      bus?.receive(event, payload => {
        if (keys && !keys.split(KEY_SEPARATOR).includes(keyOf(payload) ?? '')) return;
        // A store's updates are shown to the user, who may pass them on: a setting's value can hold a password.
        this.#handle(info, entry, [event === 'configuration-changed' ? { key: keyOf(payload) } : payload]);
      });
    }
    for (const event of [after, ...pageEvents]) {
      window.addEventListener(event, () => this.#handle(info, event));
    }
    if (pastStartupEvents.has(after)) this.#handle(info, after);
    return info;
  }

  /** Loads the store, or skips it, and records which. */
  async performUpdate(
    needed: boolean,
    info: EventFedStoreInfo,
    recordName: string,
    args: unknown[] = [],
  ): Promise<void> {
    const update: EventFedStoreUpdate = { name: recordName, args, date: 0, skipped: !needed };
    try {
      if (!needed) return;
      const load = ++this.#loads;
      const start = performance.now();
      const result = await this.#options.load(...args);
      update.humanDuration = humanizeDuration(performance.now() - start, {
        round: true,
        largest: 1,
        units: ['s', 'ms'],
      });
      update.length = Array.isArray(result) ? result.length : 0;
      // A slow older load must not bring back what a newer one has already replaced.
      if (load < this.#publishedLoad) return;
      this.#publishedLoad = load;
      if (Array.isArray(result)) info.size = result.length;
      this.#options.store.set(result);
    } finally {
      update.date = Date.now();
      this.updateEvent(info, update);
    }
  }

  updateEvent(info: EventFedStoreInfo, update: EventFedStoreUpdate): void {
    info.bufferEvents.push(update);
    if (info.bufferEvents.length > MAXIMUM_UPDATES) info.bufferEvents.shift();
    eventStoreInfos.publish(info);
  }

  #handle(info: EventFedStoreInfo, entry: string, args?: unknown[]): void {
    const { name, after } = this.#options;
    const needed = after === 'system-ready' || pastStartupEvents.has(after);
    const update = (): Promise<void> =>
      this.performUpdate(needed, info, entry, args).catch((error: unknown) =>
        console.error(`Failed to update ${name}`, error),
      );
    // What is passed over must not keep the first load waiting.
    if (this.#gathered && needed) this.#gathered(update);
    else if (this.debounceTimeoutDelay > 0 && entry !== after) this.#delay(info, entry, args, update);
    else {
      // The loads that still wait would find nothing more.
      this.#debounce = this.#debounce?.cancel();
      this.#throttle = this.#throttle?.cancel();
      void update();
    }
  }

  /** A burst of events leads to one load after its end, and to one every few seconds while it lasts. */
  #delay(info: EventFedStoreInfo, entry: string, args: unknown[] = [], update: () => Promise<void>): void {
    if (this.#debounce) {
      this.#debounce.cancel();
      this.updateEvent(info, {
        name: `debounce-${entry}`,
        args,
        date: Date.now(),
        skipped: true,
        length: 0,
        humanDuration: 0,
      });
    }
    this.#debounce = new Delay(this.debounceTimeoutDelay, async delay => {
      this.#throttle = this.#throttle?.cancel();
      await update();
      if (this.#debounce === delay) this.#debounce = undefined;
    });
    if (this.#throttle || this.debounceThrottleTimeoutDelay <= 0) return;
    this.#throttle = new Delay(this.debounceThrottleTimeoutDelay, async () => {
      await update();
      this.#throttle = undefined;
    });
  }
}

/** Work that waits for its time, then runs. */
class Delay {
  #isWaiting = true;
  readonly #timer: ReturnType<typeof setTimeout>;

  constructor(milliseconds: number, work: (delay: Delay) => Promise<void>) {
    this.#timer = setTimeout(() => {
      this.#isWaiting = false;
      void work(this);
    }, milliseconds);
  }

  /** Answers itself when the work has begun already. */
  cancel(): this | undefined {
    clearTimeout(this.#timer);
    return this.#isWaiting ? undefined : this;
  }
}

function keyOf(payload: unknown): string | undefined {
  if (typeof payload !== 'object' || payload === null || !('key' in payload)) return undefined;
  return typeof payload.key === 'string' ? payload.key : undefined;
}
