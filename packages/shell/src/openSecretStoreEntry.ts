import type { SecretStoreEntry } from './StoredKeySecrets.ts';

/** The application's entry in the system's secret store. Fails where there is no store that outlives the session. */
export async function openSecretStoreEntry(): Promise<SecretStoreEntry> {
  const { AsyncEntry } = await import('@napi-rs/keyring');
  return new AsyncEntry('Velkor Desktop', 'encryption key', { linux: { store: 'secret-service' } });
}
