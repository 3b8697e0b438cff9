import { EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';
import type { SafeStorage } from './SafeStorage.ts';

/** The secrets of one extension. */
export class ExtensionSecretStorage {
  readonly #storage: SafeStorage;
  readonly #extensionId: string;

  readonly #onDidChange = new EventEmitter<{ key: string }>();
  /** Tells of the changes that are made through this object. */
  readonly onDidChange = this.#onDidChange.event;

  constructor(storage: SafeStorage, extensionId: string) {
    this.#storage = storage;
    this.#extensionId = extensionId;
  }

  async get(key: string): Promise<string | undefined> {
    return this.#storage.getDecrypted(this.#fullKey(key));
  }

  /** Fails when the system has no secret store that could encrypt the text. */
  async store(key: string, value: string): Promise<void> {
    await this.#storage.set(this.#fullKey(key), value);
    this.#onDidChange.fire({ key });
  }

  async delete(key: string): Promise<void> {
    await this.#storage.delete(this.#fullKey(key));
    this.#onDidChange.fire({ key });
  }

  #fullKey(key: string): string {
    return `${this.#extensionId}.${key}`;
  }
}
