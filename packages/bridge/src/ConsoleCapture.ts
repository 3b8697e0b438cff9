/*
 * Wraps the given console's functions so that each call still prints and is also recorded, and
 * adds what the host reports from the page's console.
 */
import {
  CONSOLE_LEVELS,
  type ConsoleLevel,
  type ConsoleLogEntry,
} from '@velkor-desktop/core-api/console-log-entry';
import type { BridgeHost } from '@velkor-desktop/shell/bridge/BridgeHost';

/** A page can live for weeks; the oldest lines go. */
const MAXIMUM_ENTRIES = 20_000;

/** Keeps what the page's console shows, for the troubleshooting logs. */
export class ConsoleCapture {
  #entries: ConsoleLogEntry[] = [];

  constructor(host: Pick<BridgeHost, 'onPageConsole'>, console: Pick<Console, ConsoleLevel>) {
    for (const level of CONSOLE_LEVELS) {
      const print = console[level].bind(console);
      console[level] = (...values: unknown[]) => {
        print(...values);
        this.#add(level, values);
      };
    }
    host.onPageConsole((level, values) => this.#add(level, values));
  }

  get entries(): ConsoleLogEntry[] {
    // A copy, so callers can't change the list.
    return [...this.#entries];
  }

  #add(logType: ConsoleLevel, values: unknown[]): void {
    this.#entries.push({ logType, date: new Date(), message: values.map(String).join(' ') });
    // Trimmed only beyond 22,000, so the copy to 20,000 is made once in about 2,000 lines, not for
    // each.
    if (this.#entries.length > MAXIMUM_ENTRIES * 1.1) this.#entries = this.#entries.slice(-MAXIMUM_ENTRIES);
  }
}
