import { ROUTE_KEYS } from '@velkor-desktop/core-api/bridge/windowStorage';
import type { Writable } from 'svelte/store';
import type { Breadcrumb } from '../navigation/Route.ts';
import type { Router } from '../navigation/Router.ts';
import type { WindowStorage } from '../stores/windowStorage.ts';

const [LAST_ROUTE, SETTINGS_PAGE] = ROUTE_KEYS;
const HISTORY = 'page-history';
const TOP = '/';

/** Brings the page back to where it was, after a reload or a failure of its browser. */
export class SavedRoutes {
  /** Where to go as soon as the page shows its top: the last route, then the settings page that lay over it. */
  readonly #pending: string[];
  /** From where the next of them is gone to. */
  #step = TOP;
  #settingsExitTarget: string;
  readonly #lastHistory: string;

  constructor(
    private readonly storage: Pick<WindowStorage, 'get' | 'set'>,
    private readonly router: Pick<Router, 'goto' | 'subscribe'>,
    /** The pages that led to the current one. */
    private readonly history: Writable<Breadcrumb[]>,
  ) {
    this.#lastHistory = storage.get(HISTORY);
    const lastRoute = storage.get(LAST_ROUTE);
    this.#pending = [lastRoute, storage.get(SETTINGS_PAGE)].filter(Boolean);
    this.#settingsExitTarget = lastRoute || TOP;

    let isChange = false;
    router.subscribe(({ url }) => {
      if (isChange) this.#follow(url);
    });
    isChange = true;
    history.subscribe(pages => storage.set(HISTORY, JSON.stringify(pages)));
  }

  /** Where leaving the settings leads. */
  get settingsExitTarget(): string {
    return this.#settingsExitTarget;
  }

  #follow(url: string): void {
    if (!url.startsWith('/')) return;
    const next = url === this.#step ? this.#pending.shift() : undefined;
    if (next) {
      this.#step = next;
      // What lies below a settings page has begun a history of its own.
      if (this.#pending.length === 0 && this.#lastHistory) this.history.set(JSON.parse(this.#lastHistory));
      this.router.goto(next);
    } else if (url === TOP) {
      this.storage.set(LAST_ROUTE, '');
      this.storage.set(SETTINGS_PAGE, '');
      this.#settingsExitTarget = TOP;
    } else if (url.startsWith('/preferences')) {
      this.storage.set(SETTINGS_PAGE, url);
    } else {
      this.storage.set(LAST_ROUTE, url);
      this.storage.set(SETTINGS_PAGE, '');
      this.#settingsExitTarget = url;
    }
  }
}
