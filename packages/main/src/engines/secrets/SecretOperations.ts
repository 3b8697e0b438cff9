import type { SecretInfo } from '@velkor-desktop/core-api/secret-info';
import { EngineError } from '../client/EngineError.ts';
import type { EngineLists } from '../connections/EngineLists.ts';
import { typedOriginOf } from '../connections/originOf.ts';
import { toSecretInfo } from './toSecretInfo.ts';

/** What can be done with the secrets that engines keep. */
export class SecretOperations {
  constructor(private readonly lists: EngineLists) {}

  listSecrets(): Promise<SecretInfo[]> {
    return this.lists.gather('listSecrets', async provider => {
      const secrets = await provider.api.listSecrets().catch(emptyOutsideOfSwarm);
      return secrets.map(secret => toSecretInfo(secret, typedOriginOf(provider)));
    });
  }
}

/** Docker engines have secrets only as part of a swarm. */
function emptyOutsideOfSwarm(error: unknown): [] {
  if (error instanceof EngineError && error.statusCode === 503) return [];
  throw error;
}
