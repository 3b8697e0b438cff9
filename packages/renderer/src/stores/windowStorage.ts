/**
 * Texts that outlast the page, also where its browser has failed, and end with the application. Unlike `sessionStorage`, nothing
 * of them gets onto a disk.
 */
export class WindowStorage {
  readonly #texts = new Map<string, string>();
  readonly #unwritten = new Set<string>();
  #timer: ReturnType<typeof setTimeout> | undefined;

  constructor() {
    // By the time of `pagehide` the page's requests are no longer heard.
    window.addEventListener('beforeunload', () => this.#write());
  }

  /** Takes over what the last page has left. */
  async load(): Promise<void> {
    try {
      for (const [key, text] of Object.entries(await window.readWindowStorage())) this.#texts.set(key, text);
    } catch (error: unknown) {
      console.error('Unable to find out what the last page has left', error);
    }
  }

  get(key: string): string {
    return this.#texts.get(key) ?? '';
  }

  set(key: string, text: string): void {
    if (text === this.get(key)) return;
    this.#texts.set(key, text);
    this.#unwritten.add(key);
    clearTimeout(this.#timer);
    // Long texts take their time to get across, and so wait until the user stops typing.
    this.#timer = setTimeout(() => this.#write(), text.length / 1000);
  }

  #write(): void {
    for (const key of this.#unwritten) {
      window
        .writeWindowStorage(key, this.get(key))
        .catch((error: unknown) => console.error(`Unable to keep "${key}" for the next page`, error));
    }
    this.#unwritten.clear();
  }
}

export const windowStorage = new WindowStorage();
