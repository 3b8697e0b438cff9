/** Keeps texts for the pages of the window. Only in memory, as there can be secrets among them. */
export class WindowStorage {
  readonly #texts = new Map<string, string>();

  readWindowStorage(): Record<string, string> {
    return Object.fromEntries(this.#texts);
  }

  writeWindowStorage(key: string, text: string): void {
    if (text) this.#texts.set(key, text);
    else this.#texts.delete(key);
  }
}
