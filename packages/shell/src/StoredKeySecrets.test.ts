/*
 * Checks the encryption against an entry held in memory. The key lives in that entry, so a new
 * `StoredKeySecrets` over the same `FakeEntry` acts as the application does after a restart.
 */
import { expect, test, vi } from 'vitest';
import { type SecretStoreEntry, StoredKeySecrets } from './StoredKeySecrets.ts';

/** A store in memory, which a test can lock. */
class FakeEntry implements SecretStoreEntry {
  /**
   * Undefined until the first `setSecret`, which makes the first use generate a key and store it.
   */
  secret: Uint8Array | undefined;
  isLocked = false;

  async getSecret() {
    if (this.isLocked) throw new Error('The store is locked');
    return this.secret;
  }

  async setSecret(secret: Uint8Array) {
    this.secret = secret;
  }
}

const open = (entry: FakeEntry): StoredKeySecrets => new StoredKeySecrets(async () => entry);

test('a text can be read again after a restart', async () => {
  const entry = new FakeEntry();
  const encrypted = await open(entry).encryptStringAsync('pässword');
  // Looks for the ASCII part, which would stand in the buffer unchanged if the text were not
  // encrypted.
  expect(encrypted.includes('ssword')).toBe(false);
  await expect(open(entry).decryptStringAsync(encrypted)).resolves.toEqual({ result: 'pässword' });
});

test('without a store nothing is encrypted', async () => {
  const secrets = new StoredKeySecrets(() => Promise.reject(new Error('No secret service')));
  await expect(secrets.encryptStringAsync('secret')).rejects.toThrow('No secret service');
});

test('a locked store keeps its key, and is asked again', async () => {
  const entry = new FakeEntry();
  const encrypted = await open(entry).encryptStringAsync('secret');
  const setSecret = vi.spyOn(entry, 'setSecret');
  // A new instance has no key in memory yet, so it has to ask the locked store.
  const secrets = open(entry);
  entry.isLocked = true;
  await expect(secrets.encryptStringAsync('other')).rejects.toThrow('The store is locked');
  entry.isLocked = false;
  // The same instance succeeds now because it dropped the failed attempt.
  await expect(secrets.decryptStringAsync(encrypted)).resolves.toEqual({ result: 'secret' });
  expect(setSecret).not.toHaveBeenCalled();
});

test('a changed text is refused', async () => {
  const secrets = open(new FakeEntry());
  const encrypted = await secrets.encryptStringAsync('secret');
  // The content follows the nonce and the tag, so this flips one bit of the encrypted text, and
  // the tag no longer fits.
  encrypted[encrypted.length - 1] = (encrypted.at(-1) ?? 0) ^ 1;
  await expect(secrets.decryptStringAsync(encrypted)).rejects.toThrow();
});
