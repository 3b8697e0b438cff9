import type { IconSize } from '@velkor-desktop/ui';
import humanizeDuration from 'humanize-duration';
import type { Component } from 'svelte';
import type { Writable } from 'svelte/store';
import AppLogo from '../icons/AppLogo.svelte';
import { eventStoreInfos } from './eventStoreInfos.ts';
import { pastStartupEvents } from './startupEvents.ts';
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

/** Where the events come from: the bridge's bus and the page itself. */
export interface EventSources {
  bus?: { receive(name: string, listener: (data: unknown) => void): unknown };
  page: Pick<EventTarget, 'addEventListener'>;
  /** The page's events that came before the store, which still count for it. */
  past?: ReadonlySet<string>;
}

/** An event that counts only when its payload's `key` is one of the keys. */
export function keyFilteredEvent(event: EventName, keys: string[]): EventEntry {
  return `${event}${KEYS_MARK}${keys.join(KEY_SEPARATOR)}`;
}

/** Keeps a store current: reloads it after events of the main process and of the page. */
export class EventFedStore<T> {
  debounceTimeoutDelay = 0;
  debounceThrottleTimeoutDelay = 0;

  #gathered: ((update: () => Promise<void>) => void) | undefined;
  #debounce: Delay | undefined;
  #throttle: Delay | undefined;
  #loads = 0;
  #publishedLoad = 0;

  constructor(
    private readonly name: string,
    private readonly store: Writable<T>,
    private readonly checkForUpdate: (entry: string, args?: unknown[]) => boolean | Promise<boolean>,
    private readonly windowEvents: EventEntry[],
    private readonly windowListeners: string[],
    private readonly updater?: (...args: unknown[]) => Promise<T>,
    private readonly iconComponent: EventFedStoreInfo['iconComponent'] = AppLogo,
    private readonly sources: EventSources = { bus: window.events, page: window, past: pastStartupEvents },
  ) {}

  setupWithDebounce(debounce = DEFAULT_DEBOUNCE, throttle = DEFAULT_THROTTLE): EventFedStoreInfo {
    this.debounceTimeoutDelay = debounce;
    this.debounceThrottleTimeoutDelay = throttle;
    return this.setup();
  }

  /** For what is large and changes in bursts: the first event is followed at once, those right after it together. */
  setupWithPause(): EventFedStoreInfo {
    this.#gathered = throttle(update => {
      update().catch((error: unknown) => this.#report(error));
    });
    return this.setup();
  }

  /** Registers the store and subscribes to its events. The first event that it handles loads it. */
  setup(): EventFedStoreInfo {
    const info: EventFedStoreInfo = {
      name: this.name,
      iconComponent: this.iconComponent,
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

    for (const entry of this.windowEvents) {
      const mark = entry.indexOf(KEYS_MARK);
      const event = mark < 0 ? entry : entry.slice(0, mark);
      const keys = mark < 0 ? '' : entry.slice(mark + 1);
      this.sources.bus?.receive(event, payload => {
        if (keys && !keys.split(KEY_SEPARATOR).includes(keyOf(payload) ?? '')) return;
        // A store's updates are shown to the user, who may pass them on: a setting's value can hold a password.
        this.#handle(info, entry, [event === 'configuration-changed' ? { key: keyOf(payload) } : payload]);
      });
    }
    for (const event of this.windowListeners) {
      this.sources.page.addEventListener(event, () => this.#handle(info, event));
      if (this.sources.past?.has(event)) void this.#handle(info, event);
    }
    return info;
  }

  /** Loads the store, or skips it, and records which. */
  async performUpdate(
    needed: boolean,
    info: EventFedStoreInfo,
    recordName: string,
    args: unknown[] = [],
  ): Promise<void> {
    if (!this.updater) return;
    const update: EventFedStoreUpdate = { name: recordName, args, date: 0, skipped: !needed };
    try {
      if (!needed) return;
      const load = ++this.#loads;
      const start = performance.now();
      const result = await this.updater(...args);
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
      this.store.set(result);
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

  async #handle(info: EventFedStoreInfo, entry: string, args?: unknown[]): Promise<void> {
    try {
      const needed = await this.checkForUpdate(entry, args);
      const update = (): Promise<void> => this.performUpdate(needed, info, entry, args);
      if (this.#gathered) return this.#gathered(update);
      if (this.debounceTimeoutDelay <= 0) return await update();
      this.#delay(info, entry, args, update);
    } catch (error: unknown) {
      this.#report(error);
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
      if (this.#throttle?.waiting) {
        this.#throttle.cancel();
        this.#throttle = undefined;
      }
      await update().catch((error: unknown) => this.#report(error));
      if (this.#debounce === delay) this.#debounce = undefined;
    });
    if (this.#throttle || this.debounceThrottleTimeoutDelay <= 0) return;
    this.#throttle = new Delay(this.debounceThrottleTimeoutDelay, async () => {
      await update().catch((error: unknown) => this.#report(error));
      this.#throttle = undefined;
    });
  }

  #report(error: unknown): void {
    console.error(`Failed to update ${this.name}`, error);
  }
}

/** Work that waits for its time, then runs. */
class Delay {
  waiting = true;
  readonly #timer: ReturnType<typeof setTimeout>;

  constructor(milliseconds: number, work: (delay: Delay) => Promise<void>) {
    this.#timer = setTimeout(() => {
      this.waiting = false;
      void work(this);
    }, milliseconds);
  }

  cancel(): void {
    clearTimeout(this.#timer);
  }
}

function keyOf(payload: unknown): string | undefined {
  if (typeof payload !== 'object' || payload === null || !('key' in payload)) return undefined;
  return typeof payload.key === 'string' ? payload.key : undefined;
}
