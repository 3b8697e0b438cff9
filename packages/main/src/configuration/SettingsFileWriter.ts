import { randomUUID } from 'node:crypto';
import { realpath, rename, rm, writeFile } from 'node:fs/promises';

/**
 * Keeps a file up to date: one write at a time, each whole or not at all. Only the owner can read the file, since
 * settings can hold passwords.
 */
export class SettingsFileWriter {
  readonly #path: string;
  readonly #content: () => string;
  readonly #encoding: BufferEncoding;
  #writes: Promise<void> = Promise.resolve();

  /** `content` is asked when a write starts, so the file gets the latest state. */
  constructor(path: string, content: () => string, encoding: BufferEncoding = 'utf-8') {
    this.#path = path;
    this.#content = content;
    this.#encoding = encoding;
  }

  schedule(): void {
    this.#writes = this.#writes.then(() => this.#write());
  }

  /** Waits for every write scheduled so far. */
  flush(): Promise<void> {
    return this.#writes;
  }

  asyncDispose(): Promise<void> {
    return this.flush();
  }

  async #write(): Promise<void> {
    // Some users keep their settings elsewhere and put a link here, which a rename would replace.
    const target = await realpath(this.#path).catch(() => this.#path);
    const temporaryPath = `${target}.tmp-${randomUUID()}`;
    try {
      // Flushed before the rename, lest a power cut leave an empty file under the final name.
      await writeFile(temporaryPath, this.#content(), { encoding: this.#encoding, mode: 0o600, flush: true });
      await rename(temporaryPath, target);
    } catch (error: unknown) {
      console.error(`Unable to persist ${this.#path}`, error);
      await rm(temporaryPath, { force: true }).catch(console.error);
    }
  }
}
