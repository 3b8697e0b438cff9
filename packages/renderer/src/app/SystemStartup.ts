import { get, type Readable, writable } from 'svelte/store';

const EXTENSIONS_POLL = 100;
/** One extension that hangs must not keep the page from showing what the others bring. */
const EXTENSIONS_PATIENCE = 2000;

/**
 * Learns from the main process how far its start has come. The page hears of it through its events "system-ready" and
 * "extensions-already-started"; of the second also when extensions take long, and then again when all have started.
 */
export class SystemStartup {
  readonly #ready = writable(false);
  #poll: ReturnType<typeof setInterval> | undefined;
  #patience: ReturnType<typeof setTimeout> | undefined;
  #disposed = false;

  /** The main process answers every request; this stays so. */
  readonly ready: Readable<boolean> = this.#ready;

  constructor(
    private readonly bridge: Pick<
      Window,
      'events' | 'extensionSystemIsReady' | 'extensionSystemIsExtensionsStarted'
    >,
    private readonly page: EventTarget,
  ) {
    bridge.events.receive('starting-extensions', ready => {
      if (ready === 'true') this.#setReady();
    });
  }

  /** Where the system has long been ready, the frame still waits for what the page loads before it. */
  async start(preparation?: Promise<void>): Promise<void> {
    try {
      const isReady = await this.bridge.extensionSystemIsReady();
      await preparation;
      if (isReady) this.#setReady();
    } catch (error: unknown) {
      console.error('Unable to check if system is ready', error);
    }
    if (!this.#disposed) this.#poll = setInterval(() => this.#askForExtensions(), EXTENSIONS_POLL);
  }

  /** Runs the action as soon as the system is ready. */
  whenReady(action: () => void): void {
    if (get(this.ready)) action();
    else this.page.addEventListener('system-ready', action, { once: true });
  }

  dispose(): void {
    this.#disposed = true;
    clearInterval(this.#poll);
    clearTimeout(this.#patience);
  }

  #setReady(): void {
    if (get(this.ready)) return;
    this.#ready.set(true);
    this.page.dispatchEvent(new Event('system-ready'));
    if (!this.#disposed) this.#patience = setTimeout(() => this.#announceExtensions(), EXTENSIONS_PATIENCE);
  }

  #announceExtensions(): void {
    this.page.dispatchEvent(new Event('extensions-already-started'));
  }

  async #askForExtensions(): Promise<void> {
    try {
      const started = await this.bridge.extensionSystemIsExtensionsStarted();
      // Another answer may have come while this one was on its way.
      if (!started || this.#disposed) return;
      this.dispose();
      this.#announceExtensions();
    } catch (error: unknown) {
      console.error('Unable to check if extensions are started', error);
    }
  }
}
