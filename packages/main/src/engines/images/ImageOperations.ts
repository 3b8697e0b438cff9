import type { ContainerConnectionRef } from '@velkor-desktop/core-api/engine-info';
import type { ImageInspectInfo } from '@velkor-desktop/core-api/image-info';
import type { ImagePullProgress } from '@velkor-desktop/core-api/image-progress';
import { hashString } from '../../crypto/hashString.ts';
import type { UsageTracker } from '../../telemetry/UsageTracker.ts';
import type { EngineConnections } from '../connections/EngineConnections.ts';
import { typedOriginOf } from '../connections/originOf.ts';
import { trackOperation, withoutEngineText } from '../trackOperation.ts';
import { completeProgress } from './completeProgress.ts';
import { explainPullFailure } from './explainPullFailure.ts';
import type { RegistryCredentials } from './RegistryCredentials.ts';

/** What can be done with images. */
export class ImageOperations {
  constructor(
    private readonly connections: EngineConnections,
    private readonly telemetry: UsageTracker,
    private readonly credentials?: RegistryCredentials,
  ) {}

  async pullImage(
    connection: ContainerConnectionRef,
    imageName: string,
    onProgress: (progress: ImagePullProgress) => void,
    platform?: string,
    abortController?: AbortController,
  ): Promise<void> {
    const pull = async (): Promise<void> => {
      const authconfig = this.credentials?.getAuthconfigForImage(imageName);
      const engine = this.connections.getMatchingEngineFromConnection(connection);
      const options = { authconfig, platform, abortSignal: abortController?.signal };
      await completeProgress(await engine.pull(imageName, options), onProgress);
    };
    const properties = { imageName: hashString(imageName) };
    try {
      await trackOperation(this.telemetry, 'pullImage', pull, properties, withoutNames);
    } catch (error: unknown) {
      throw explainPullFailure(imageName, error);
    }
  }

  getImageInspect(engineId: string, imageId: string): Promise<ImageInspectInfo> {
    return trackOperation(this.telemetry, 'imageInspect', async () => {
      const provider = this.connections.getMatchingProvider(engineId, 'container');
      return { ...(await provider.api.getImage(imageId).inspect()), ...typedOriginOf(provider) };
    });
  }

  async imageExist(imageId: string, engineId: string, tag: string): Promise<boolean> {
    try {
      return (await this.getImageInspect(engineId, imageId)).RepoTags.includes(tag);
    } catch {
      return false;
    }
  }

  /** Removes the images that no container uses; with `all` false only those without a tag. */
  pruneImages(engineId: string, all: boolean): Promise<void> {
    return trackOperation(this.telemetry, 'pruneImages', async () => {
      const { api, libvelkorApi } = this.connections.getMatchingProvider(engineId);
      if (libvelkorApi) await libvelkorApi.pruneAllImages(all);
      else await api.pruneImages({ filters: { dangling: { [String(!all)]: true } } });
    });
  }
}

/** Also what comes in the course of a pull names the image. */
function withoutNames(error: unknown): unknown {
  const described = withoutEngineText(error);
  return described instanceof Error ? described.name : described;
}
