/*
 * Keeps secrets in memory for one test and announces changed keys, without their values, through
 * `onDidChange`.
 */
import type { SecretStorage } from '@velkor-desktop/api';
import { EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';

export class FakeSecretStorage implements SecretStorage {
  readonly #secrets = new Map<string, string>();
  readonly #onDidChange = new EventEmitter<{ key: string }>();
  readonly onDidChange = this.#onDidChange.event;

  async get(key: string): Promise<string | undefined> {
    return this.#secrets.get(key);
  }

  async store(key: string, value: string): Promise<void> {
    this.#secrets.set(key, value);
    // Fires after the map has changed, so a listener that calls `get` receives the new value.
    this.#onDidChange.fire({ key });
  }

  async delete(key: string): Promise<void> {
    this.#secrets.delete(key);
    // Fires for a key that was never stored, too.
    this.#onDidChange.fire({ key });
  }
}
