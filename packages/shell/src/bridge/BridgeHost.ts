/** What a bridge script gets from its shell. */
export interface BridgeHost {
  /**
   * Puts each entry into the page's global scope under its name. Plain data is copied, functions can be called from the
   * other side, also those inside of arguments and results; errors keep their message, name and fields.
   */
  publish(entries: Record<string, unknown>): void;

  /** Asks the main process; rejects when nothing answers the channel. */
  invoke(channel: string, ...args: unknown[]): Promise<unknown>;
  /** Tells the main process something. */
  send(channel: string, ...args: unknown[]): void;
  /** Hears what the main process, or the page that shows this view, sends on a channel. */
  on(channel: string, listener: (...args: unknown[]) => void): void;

  /** Hears each line that the page's own scripts write to the console, as texts. The bridge's own are not among them. */
  onPageConsole(listener: (level: ConsoleLevel, texts: string[]) => void): void;

  /** Whether the application runs as a sandboxed Flatpak package. */
  readonly isFlatpak: boolean;
}

export type ConsoleLevel = 'log' | 'warn' | 'trace' | 'debug' | 'error';
