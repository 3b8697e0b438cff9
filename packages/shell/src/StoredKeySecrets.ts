import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import type { Secrets } from './Secrets.ts';

const ALGORITHM = 'aes-256-gcm';
const KEY_LENGTH = 32;
const NONCE_LENGTH = 12;
const TAG_LENGTH = 16;

/** One entry of the system's secret store. Reading gives nothing when there is no entry, and fails when the store does. */
export interface SecretStoreEntry {
  getSecret(): Promise<ArrayLike<number> | null | undefined>;
  setSecret(secret: Uint8Array): Promise<void>;
}

/** Encrypts with a key that only the system's secret store keeps. Without a store it fails. */
export class StoredKeySecrets implements Secrets {
  readonly #openEntry: () => Promise<SecretStoreEntry>;
  #key: Promise<Buffer> | undefined;

  constructor(openEntry: () => Promise<SecretStoreEntry>) {
    this.#openEntry = openEntry;
  }

  async encryptStringAsync(text: string): Promise<Buffer> {
    const nonce = randomBytes(NONCE_LENGTH);
    const cipher = createCipheriv(ALGORITHM, await this.#getKey(), nonce);
    const content = Buffer.concat([cipher.update(text, 'utf-8'), cipher.final()]);
    return Buffer.concat([nonce, cipher.getAuthTag(), content]);
  }

  async decryptStringAsync(encrypted: Buffer): Promise<{ result: string }> {
    const nonce = encrypted.subarray(0, NONCE_LENGTH);
    const tag = encrypted.subarray(NONCE_LENGTH, NONCE_LENGTH + TAG_LENGTH);
    const content = encrypted.subarray(NONCE_LENGTH + TAG_LENGTH);
    const decipher = createDecipheriv(ALGORITHM, await this.#getKey(), nonce, { authTagLength: TAG_LENGTH });
    decipher.setAuthTag(tag);
    return { result: Buffer.concat([decipher.update(content), decipher.final()]).toString('utf-8') };
  }

  /** A failure isn't kept: the user may unlock the store meanwhile. */
  async #getKey(): Promise<Buffer> {
    this.#key ??= this.#findKey();
    try {
      return await this.#key;
    } catch (error: unknown) {
      this.#key = undefined;
      throw error;
    }
  }

  async #findKey(): Promise<Buffer> {
    const entry = await this.#openEntry();
    const stored = await entry.getSecret();
    if (stored) return Buffer.from(stored);
    const key = randomBytes(KEY_LENGTH);
    await entry.setSecret(key);
    return key;
  }
}
