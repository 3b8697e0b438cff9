/*
 * Lists, creates, inspects and removes the secrets of connected engines. Listing gathers them
 * through `EngineLists` and gives each the origin of its engine. The other operations go to a
 * single engine and run inside `trackOperation`, which records a failure and throws it again.
 * Creation finds the engine by a connection and returns its id, by which inspection and removal
 * find it later.
 */
import type { EngineObjectRef } from '@velkor-desktop/core-api/engine-info';
import type { SecretCreateOptions, SecretInfo } from '@velkor-desktop/core-api/secret-info';
import type { UsageTracker } from '../../host/UsageTracker.ts';
import { EngineError } from '../client/EngineError.ts';
import type { Patience } from '../connections/EngineAnswers.ts';
import type { AttachedProvider, EngineConnections } from '../connections/EngineConnections.ts';
import type { EngineLists } from '../connections/EngineLists.ts';
import { typedOriginOf } from '../connections/originOf.ts';
import { trackOperation } from '../trackOperation.ts';
import { toSecretInfo } from './toSecretInfo.ts';

/** What can be done with the secrets that engines keep. */
export class SecretOperations {
  constructor(
    private readonly connections: EngineConnections,
    private readonly lists: EngineLists,
    private readonly telemetry: UsageTracker,
  ) {}

  listSecrets(patience?: Patience): Promise<SecretInfo[]> {
    const list = async (provider: AttachedProvider): Promise<SecretInfo[]> => {
      // Caught for each engine by itself, so that one without a swarm adds an empty list instead
      // of failing.
      const secrets = await provider.api.listSecrets().catch(emptyOutsideOfSwarm);
      return secrets.map(secret => toSecretInfo(secret, typedOriginOf(provider)));
    };
    return this.lists.gather('listSecrets', list, patience);
  }

  createSecret({ provider, name, data, labels }: SecretCreateOptions): Promise<EngineObjectRef> {
    return trackOperation(this.telemetry, 'createSecret', async () => {
      // Extensions may leave it out in spite of the type.
      if (!provider) throw new Error('cannot create secret without selected provider');
      const { api, id: engineId } = this.connections.getMatchingContainerProvider(provider);
      // The API expects base64. `Buffer.from` reads the text as UTF-8, so that other than ASCII
      // characters survive.
      const { id } = await api.createSecret({
        Name: name,
        Data: Buffer.from(data).toString('base64'),
        Labels: labels,
      });
      return { id, engineId };
    });
  }

  inspectSecret(engineId: string, secretId: string): Promise<SecretInfo> {
    return trackOperation(this.telemetry, 'inspectSecret', async () => {
      const provider = this.#findProvider(engineId);
      return toSecretInfo(await provider.api.getSecret(secretId).inspect(), typedOriginOf(provider));
    });
  }

  removeSecret(engineId: string, secretId: string): Promise<void> {
    return trackOperation(this.telemetry, 'removeSecret', async () => {
      const { api, libvelkorApi } = this.#findProvider(engineId);
      await (libvelkorApi ? libvelkorApi.removeSecret(secretId) : api.getSecret(secretId).remove());
    });
  }

  #findProvider(engineId: string): AttachedProvider {
    // Checked first, so that an engine without an API is reported by this message. As the callers
    // are inside `trackOperation`, the error is recorded, too.
    if (!this.connections.isApiAttached(engineId)) {
      throw new Error(`internal providers with engineId ${engineId} has no api`);
    }
    return this.connections.getMatchingProvider(engineId);
  }
}

/** Docker engines have secrets only as part of a swarm. */
function emptyOutsideOfSwarm(error: unknown): [] {
  // Docker answers 503 when it is in no swarm. Other errors must not pass for an engine without
  // secrets.
  if (error instanceof EngineError && error.statusCode === 503) return [];
  throw error;
}
