import type { RegistryAuthConfig } from '@velkor-desktop/api';
import type { TextStreamCallback } from '@velkor-desktop/core-api/bridge/textStream';
import type { ContainerConnectionRef } from '@velkor-desktop/core-api/engine-info';
import type { ImagePullProgress } from '@velkor-desktop/core-api/image-progress';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { hashString } from '../../crypto/hashString.ts';
import type { UsageTracker } from '../../host/UsageTracker.ts';
import type { RegistryCredentials } from '../../imageRegistry/RegistryCredentials.ts';
import type { EngineClient } from '../client/EngineClient.ts';
import type { EngineConnections } from '../connections/EngineConnections.ts';
import { trackOperation, withoutText } from '../trackOperation.ts';
import { completeProgress } from './completeProgress.ts';
import { explainPullFailure } from './explainPullFailure.ts';
import { isImageId } from './isImageId.ts';

/** Moves images between engines and registries, with the user's credentials. */
export class ImageTransfers {
  constructor(
    private readonly connections: EngineConnections,
    private readonly telemetry: UsageTracker,
    private readonly credentials: RegistryCredentials,
  ) {}

  async pullImage(
    connection: ContainerConnectionRef,
    imageName: string,
    onProgress: (progress: ImagePullProgress) => void,
    platform?: string,
    abortController?: Pick<AbortController, 'signal'>,
  ): Promise<void> {
    try {
      await this.#track('pullImage', imageName, async () => {
        const engine = this.connections.getMatchingEngineFromConnection(connection);
        await this.#pull(engine, imageName, { platform, abortSignal: abortController?.signal }, onProgress);
      });
    } catch (error: unknown) {
      throw explainPullFailure(imageName, error);
    }
  }

  /** Pulls the image again that the engine has under this name. */
  async renewImage(engineId: string, imageName: string, abortSignal?: AbortSignal): Promise<void> {
    try {
      await this.#pull(this.connections.getMatchingEngine(engineId), imageName, { abortSignal });
    } catch (error: unknown) {
      throw explainPullFailure(imageName, error);
    }
  }

  /**
   * Ends when the engine has taken the push on. The callback then gets each report of its progress as JSON, and hears how it
   * ends.
   */
  pushImage(
    engineId: string,
    imageName: string,
    callback: TextStreamCallback,
    authInfo?: RegistryAuthConfig,
    abortController?: AbortController,
  ): Promise<void> {
    return this.#track('pushImage', imageName, async () => {
      const image = this.connections.getMatchingImage(engineId, imageName);
      // An engine would take it for the name of a repository.
      if (isImageId(imageName)) throw new Error('Cannot push an image without a tag');
      const stream = await image.push({
        // Engines refuse a push that says nothing of credentials.
        authconfig: authInfo ?? this.credentials.getAuthconfigForImage(imageName) ?? {},
        abortSignal: abortController?.signal,
      });
      void tellProgress(stream, callback);
    });
  }

  async #pull(
    engine: EngineClient,
    imageName: string,
    options: { platform?: string; abortSignal?: AbortSignal },
    onProgress?: (progress: ImagePullProgress) => void,
  ): Promise<void> {
    const authconfig = this.credentials.getAuthconfigForImage(imageName);
    await completeProgress(await engine.pull(imageName, { authconfig, ...options }), onProgress);
  }

  #track(name: string, imageName: string, operation: () => Promise<void>): Promise<void> {
    return trackOperation(
      this.telemetry,
      name,
      operation,
      { imageName: hashString(imageName) },
      // Also what comes in the course of a transfer names the image.
      withoutText,
    );
  }
}

async function tellProgress(stream: NodeJS.ReadableStream, callback: TextStreamCallback): Promise<void> {
  let isFirst = true;
  try {
    await completeProgress(stream, progress => {
      if (isFirst) callback('first-message', '');
      isFirst = false;
      if (!progress.error) callback('data', JSON.stringify(progress));
    });
  } catch (error: unknown) {
    callback('error', messageOf(error));
  }
  callback('end', '');
}
