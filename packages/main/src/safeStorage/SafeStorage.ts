import { EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';
import type { Secrets } from '@velkor-desktop/shell/Secrets';

/** Texts by key, of which the application itself holds only what the system's secret store has made of them. */
export class SafeStorage {
  readonly #secrets: Secrets;
  readonly #values: Map<string, unknown>;
  #changes: Promise<unknown> = Promise.resolve();

  readonly #onDidChange = new EventEmitter<{ key: string }>();
  readonly onDidChange = this.#onDidChange.event;

  constructor(secrets: Secrets, values: Record<string, unknown> = {}) {
    this.#secrets = secrets;
    this.#values = new Map(Object.entries(values));
  }

  async getDecrypted(key: string): Promise<string | undefined> {
    const value = this.#values.get(key);
    return typeof value === 'string' ? this.decrypt(value) : undefined;
  }

  set(key: string, text: string): Promise<void> {
    return this.#change(key, async () => this.#values.set(key, await this.encrypt(text)));
  }

  delete(key: string): Promise<void> {
    return this.#change(key, () => this.#values.delete(key));
  }

  /** Changes happen in the order in which they are asked for, however long the secret store takes for each. */
  #change(key: string, change: () => unknown): Promise<void> {
    const changed = this.#changes.then(async () => {
      await change();
      this.#onDidChange.fire({ key });
    });
    // A failure is the caller's; the next change goes on.
    this.#changes = changed.catch(() => undefined);
    return changed;
  }

  async encrypt(text: string): Promise<string> {
    try {
      const encrypted = await this.#secrets.encryptStringAsync(text);
      return encrypted.toString('base64');
    } catch (error: unknown) {
      throw new Error(
        "Unable to encrypt a secret with the system's secret store. On Linux, install one that keeps keys for applications, such as GNOME Keyring or KWallet, and unlock it.",
        { cause: error },
      );
    }
  }

  async decrypt(encrypted: string): Promise<string> {
    const { result } = await this.#secrets.decryptStringAsync(Buffer.from(encrypted, 'base64'));
    return result;
  }

  /** Waits for every change asked for so far. */
  async flush(): Promise<void> {
    await this.#changes;
  }

  /** The encrypted values. */
  toJSON(): Record<string, unknown> {
    return Object.fromEntries(this.#values);
  }
}
