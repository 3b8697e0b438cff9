import { normalize, sep } from 'node:path';
import { format, getCallSites, inspect, stripVTControlCharacters } from 'node:util';
import {
  CONSOLE_CHANNEL,
  CONSOLE_LEVELS,
  type ConsoleLevel,
} from '@velkor-desktop/core-api/console-log-entry';
import type { SendToPage } from './SendToPage.ts';

interface ConsoleForwarderOptions {
  console: Pick<Console, ConsoleLevel>;
  send: SendToPage;
  /** The folders of the extensions, each with the extension's name. */
  extensionFolders(): Iterable<[folder: string, name: string]>;
  isQuitting(): boolean;
}

/** An engine tells of each health check of its containers: line by line, that would keep the page awake. */
const PAUSE = 1000;

/**
 * Shows the main process's console lines in the page's console too, those of an extension's code behind its name. Falls
 * silent once the application quits.
 */
export class ConsoleForwarder {
  readonly #options: ConsoleForwarderOptions;
  #lines: [level: ConsoleLevel, values: unknown[]][] = [];
  #isSending = false;

  constructor(options: ConsoleForwarderOptions) {
    this.#options = options;
  }

  redirectLogging(): void {
    for (const level of CONSOLE_LEVELS) this.redirectConsole(level);
  }

  redirectConsole(level: ConsoleLevel): void {
    const { console, isQuitting } = this.#options;
    const print = console[level].bind(console);
    console[level] = (...args: unknown[]) => {
      if (isQuitting()) return;
      // With source maps, the call stack would name the files that an extension was built from.
      const name = this.getExtName(getCallSites({ sourceMap: false }).map(({ scriptName }) => scriptName));
      const values = name ? [name, ...args] : args;
      print(toPrintable(format(...values)));
      // A shell that can't reach the page says so on the console.
      if (this.#isSending) return;
      if (this.#lines.push([level, values.map(toPlain)]) === 1) setTimeout(() => this.#send(), PAUSE).unref();
    };
  }

  #send(): void {
    const { console, send } = this.#options;
    const lines = this.#lines;
    this.#lines = [];
    this.#isSending = true;
    try {
      for (const line of lines) send(CONSOLE_CHANNEL, ...line);
    } catch (error: unknown) {
      console.error(error);
    } finally {
      this.#isSending = false;
    }
  }

  /** The name, in brackets, of the extension whose code is on the call stack. */
  getExtName(scripts: string[]): string | undefined {
    let found: string | undefined;
    for (const [folder, name] of this.#options.extensionFolders()) {
      const path = normalize(folder + sep);
      if (scripts.some(script => script.includes(path))) found = `[${name}]`;
    }
    return found;
  }
}

/** A terminal does what control characters say, and much that is logged comes from clusters and engines. */
function toPrintable(text: string): string {
  return stripVTControlCharacters(text).replace(/[^\P{Cc}\n\t]/gu, '');
}

/** Errors, functions and the like can't cross the bridge: they go as the text that a console shows of them. */
function toPlain(value: unknown): unknown {
  return value !== null &&
    (typeof value === 'object' || typeof value === 'function' || typeof value === 'symbol')
    ? inspect(value)
    : value;
}
