import { ROUTE_KEYS } from '@velkor-desktop/core-api/bridge/windowStorage';
import { RecentFailures } from '@velkor-desktop/shell/RecentFailures';

/** Keeps texts for the pages of the window. Only in memory, as there can be secrets among them. */
export class WindowStorage {
  readonly #texts = new Map<string, string>();
  readonly #crashes = new RecentFailures(1);

  readWindowStorage(): Record<string, string> {
    return Object.fromEntries(this.#texts);
  }

  writeWindowStorage(key: string, text: string): void {
    if (text) this.#texts.set(key, text);
    else this.#texts.delete(key);
  }

  /** When pages crash one after the other, what they show may be why: the next one begins elsewhere. */
  noteCrash(): void {
    this.#crashes.add();
    if (this.#crashes.areTooMany) for (const key of ROUTE_KEYS) this.#texts.delete(key);
  }
}
