import { EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';
import { replaceFile } from '@velkor-desktop/system/replaceFile';
import type { Outcome } from '../notifications/notifyOfFailures.ts';

/** A full disk may have room again. */
const RETRY_PAUSE = 10_000;

/**
 * Keeps a file up to date: one write at a time, each whole or not at all. Only the owner can read the file, since
 * settings can hold passwords.
 */
export class SettingsFileWriter {
  readonly #path: string;
  readonly #content: () => string | Promise<string>;
  readonly #encoding: BufferEncoding;
  #writes: Promise<void> = Promise.resolve();
  /** Runs while the last write has failed. */
  #retry: NodeJS.Timeout | undefined;

  readonly #onDidWrite = new EventEmitter<Outcome>();
  /** After each attempt. */
  readonly onDidWrite = this.#onDidWrite.event;

  /** `content` is asked when a write starts, so the file gets the latest state. */
  constructor(path: string, content: () => string | Promise<string>, encoding: BufferEncoding = 'utf-8') {
    this.#path = path;
    this.#content = content;
    this.#encoding = encoding;
  }

  schedule(): void {
    this.#writes = this.#writes.then(() => this.#write());
  }

  /** Waits for every write scheduled so far, and for those that they bring about. */
  async flush(): Promise<void> {
    let writes: Promise<void> | undefined;
    while (writes !== this.#writes) {
      writes = this.#writes;
      await writes;
    }
  }

  /** Tries once more what could not be written. */
  async asyncDispose(): Promise<void> {
    await this.flush();
    if (this.#retry) this.schedule();
    await this.flush();
    clearTimeout(this.#retry);
  }

  async #write(): Promise<void> {
    clearTimeout(this.#retry);
    this.#retry = undefined;
    try {
      await replaceFile(this.#path, await this.#content(), { encoding: this.#encoding, mode: 0o600 });
      this.#onDidWrite.fire({});
    } catch (error: unknown) {
      console.error(`Unable to persist ${this.#path}`, error);
      this.#retry = setTimeout(() => this.schedule(), RETRY_PAUSE).unref();
      this.#onDidWrite.fire({ failure: error });
    }
  }
}
