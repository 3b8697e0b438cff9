import type { ContainerConnectionRef, EngineReport } from '@velkor-desktop/core-api/engine-info';
import type { ImageHistoryEntry, ImageInspectInfo, ResolvedImage } from '@velkor-desktop/core-api/image-info';
import { splitImageName } from '@velkor-desktop/core-api/images/splitImageName';
import { hashString } from '../../crypto/hashString.ts';
import type { UsageTracker } from '../../host/UsageTracker.ts';
import { EngineError } from '../client/EngineError.ts';
import type { EngineConnections } from '../connections/EngineConnections.ts';
import { typedOriginOf } from '../connections/originOf.ts';
import { trackOperation } from '../trackOperation.ts';

/** What can be done with the images that an engine has. */
export class ImageOperations {
  constructor(
    private readonly connections: EngineConnections,
    private readonly telemetry: UsageTracker,
  ) {}

  getImageInspect(engineId: string, imageId: string): Promise<ImageInspectInfo> {
    return trackOperation(this.telemetry, 'imageInspect', async () => {
      const provider = this.connections.getMatchingProvider(engineId, 'container');
      return { ...(await provider.api.getImage(imageId).inspect()), ...typedOriginOf(provider) };
    });
  }

  getImageHistory(engineId: string, imageId: string): Promise<ImageHistoryEntry[]> {
    return trackOperation(this.telemetry, 'imageHistory', async () =>
      this.connections.getMatchingProvider(engineId, 'container').api.getImage(imageId).history(),
    );
  }

  async imageExist(imageId: string, engineId: string, tag: string): Promise<boolean> {
    try {
      return (await this.getImageInspect(engineId, imageId)).RepoTags.includes(tag);
    } catch {
      return false;
    }
  }

  tagImage(engineId: string, imageId: string, repository: string, tag?: string): Promise<void> {
    const properties = { imageName: hashString(imageId) };
    return trackOperation(
      this.telemetry,
      'tagImage',
      async () => {
        await this.connections.getMatchingImage(engineId, imageId).tag({ repo: repository, tag });
      },
      properties,
    );
  }

  /** Of an image with several names, a name goes alone. */
  deleteImage(engineId: string, imageId: string): Promise<EngineReport> {
    return trackOperation(this.telemetry, 'deleteImage', async () =>
      this.connections.getMatchingImage(engineId, imageId).remove({ force: true }),
    );
  }

  /** Removes the images that no container uses; with `all` false only those without a tag. */
  pruneImages(engineId: string, all: boolean): Promise<void> {
    return trackOperation(this.telemetry, 'pruneImages', async () => {
      const { api, libvelkorApi } = this.connections.getMatchingProvider(engineId);
      if (libvelkorApi) await libvelkorApi.pruneAllImages(all);
      else await api.pruneImages({ filters: { dangling: { [String(!all)]: true } } });
    });
  }

  /** The image that the engine has under this name, if it has one. */
  async resolveImage(connection: ContainerConnectionRef, name: string): Promise<ResolvedImage | undefined> {
    const { api, id: engineId } = this.connections.getMatchingContainerProvider(connection);
    return trackOperation(this.telemetry, 'resolveImage', async () => {
      try {
        const { Id, RepoTags } = await api.getImage(name).inspect();
        const tag = splitImageName(name).tag ?? 'latest';
        const repoTag = name.includes('@')
          ? undefined
          : RepoTags?.find(repoTag => splitImageName(repoTag).tag === tag);
        return { Id, engineId, repoTag };
      } catch (error: unknown) {
        if (error instanceof EngineError && error.statusCode === 404) return undefined;
        throw error;
      }
    });
  }

  /** The full names that a short one may stand for. */
  async resolveShortnameImage(connection: ContainerConnectionRef, name: string): Promise<string[]> {
    const { libvelkorApi } = this.connections.getMatchingContainerProvider(connection);
    const { Names } = (await libvelkorApi?.resolveShortnameImage(name)) ?? {};
    return Names?.length ? Names : [name];
  }
}
