import type { BridgeHost, ConsoleLevel } from '../bridge/BridgeHost.ts';

type Listener = (...args: unknown[]) => void;

/**
 * The shell of a bridge script under test: `page` holds what the script published, `invoked` and `sent` what it asked and
 * told the main process. A test answers requests with `answers` and speaks for the main process with `receive`.
 */
export class RecordingBridgeHost implements BridgeHost {
  isFlatpak = false;
  readonly page: Record<string, unknown> = {};
  readonly invoked: [channel: string, ...args: unknown[]][] = [];
  readonly sent: [channel: string, ...args: unknown[]][] = [];
  /** By channel; what an answer throws rejects the request. */
  readonly answers: Record<string, (...args: unknown[]) => unknown> = {};
  readonly #listeners: [channel: string, listener: Listener][] = [];
  readonly #consoleListeners: ((level: ConsoleLevel, texts: string[]) => void)[] = [];

  publish(entries: Record<string, unknown>): void {
    Object.assign(this.page, entries);
  }

  async invoke(channel: string, ...args: unknown[]): Promise<unknown> {
    this.invoked.push([channel, ...args]);
    const answer = this.answers[channel];
    if (!answer) throw new Error(`Nothing answers the requests on ${channel}`);
    return answer(...args);
  }

  send(channel: string, ...args: unknown[]): void {
    this.sent.push([channel, ...args]);
  }

  on(channel: string, listener: Listener): void {
    this.#listeners.push([channel, listener]);
  }

  onPageConsole(listener: (level: ConsoleLevel, texts: string[]) => void): void {
    this.#consoleListeners.push(listener);
  }

  /** As if the main process had sent this. */
  receive(channel: string, ...args: unknown[]): void {
    for (const [name, listener] of this.#listeners) if (name === channel) listener(...args);
  }

  /** As if the page's scripts had written this to their console. */
  printInPage(level: ConsoleLevel, ...texts: string[]): void {
    for (const listener of this.#consoleListeners) listener(level, texts);
  }
}
