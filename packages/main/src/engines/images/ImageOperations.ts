import type { ContainerConnectionRef, EngineReport } from '@velkor-desktop/core-api/engine-info';
import type { ImageHistoryEntry, ImageInspectInfo, ResolvedImage } from '@velkor-desktop/core-api/image-info';
import { isNameInUse } from '@velkor-desktop/core-api/images/isNameInUse';
import { splitImageName } from '@velkor-desktop/core-api/images/splitImageName';
import { hashString } from '../../crypto/hashString.ts';
import type { UsageTracker } from '../../host/UsageTracker.ts';
import type { EngineClient } from '../client/EngineClient.ts';
import { EngineError } from '../client/EngineError.ts';
import type { EngineConnections } from '../connections/EngineConnections.ts';
import { typedOriginOf } from '../connections/originOf.ts';
import { trackOperation } from '../trackOperation.ts';
import { isImageId } from './isImageId.ts';
import { moveDigests } from './moveDigests.ts';

/** What can be done with the images that an engine has. */
export class ImageOperations {
  constructor(
    private readonly connections: EngineConnections,
    private readonly telemetry: UsageTracker,
  ) {}

  getImageInspect(engineId: string, imageId: string): Promise<ImageInspectInfo> {
    return trackOperation(this.telemetry, 'imageInspect', async () => {
      const provider = this.connections.getMatchingProvider(engineId, 'container');
      const image = moveDigests(await provider.api.getImage(imageId).inspect());
      return { ...image, ...typedOriginOf(provider) };
    });
  }

  getImageHistory(engineId: string, imageId: string): Promise<ImageHistoryEntry[]> {
    return trackOperation(this.telemetry, 'imageHistory', async () => {
      const { api } = this.connections.getMatchingProvider(engineId, 'container');
      // Docker answers `null` for an image without one.
      return (await api.getImage(imageId).history()) ?? [];
    });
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

  /**
   * Of an image with several names, a name goes alone. With an expected id it only goes if it still stands for that image,
   * and not for one that somebody has built since.
   */
  deleteImage(engineId: string, imageId: string, expectedId?: string): Promise<EngineReport> {
    return trackOperation(this.telemetry, 'deleteImage', async () => {
      const image = this.connections.getMatchingImage(engineId, imageId);
      // Extensions delete images by their ids, with all names.
      if (expectedId === undefined) return image.remove({ force: isImageId(imageId) });
      const { Id, RepoDigests } = await image.inspect();
      if (!isSameId(Id, expectedId)) {
        throw new Error(`"${imageId}" is another image by now, which was not deleted`);
      }
      // An image without a name may be known from several repositories, and then engines take only one at a time.
      const [, ...others] = (isImageId(imageId) && RepoDigests) || [];
      for (const digest of others) await this.connections.getMatchingImage(engineId, digest).remove();
      // Forced, also what a container uses would go.
      return image.remove();
    });
  }

  /**
   * Removes the images, and the names of images, that no container uses; with `all` false only images without a name. A Docker
   * engine then also clears the cache of its builds, which can be most of a full disk.
   */
  pruneImages(engineId: string, all: boolean): Promise<void> {
    return trackOperation(this.telemetry, 'pruneImages', async () => {
      const { api, libvelkorApi } = this.connections.getMatchingProvider(engineId);
      if (libvelkorApi) {
        await libvelkorApi.pruneAllImages(all);
        return;
      }
      // Asked for all, a Docker engine takes the names of an image in their order, until the last that containers need.
      if (all) await removeUnusedNames(api);
      await api.pruneImages({ filters: { dangling: { true: true } } });
      if (!all) return;
      try {
        await api.pruneBuilder();
      } catch (error: unknown) {
        console.error(`Unable to clear the cache of builds of ${engineId}`, error);
      }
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

/** Not every engine begins them with their algorithm. */
function isSameId(one: string, other: string): boolean {
  return one.replace('sha256:', '') === other.replace('sha256:', '');
}

async function removeUnusedNames(api: EngineClient): Promise<void> {
  const [images, containers] = await Promise.all([api.listImages(), api.listContainers({ all: true })]);
  const users = containers.map(({ Image, ImageID }) => ({ image: Image, imageId: ImageID }));
  for (const image of images) {
    for (const name of image.RepoTags ?? []) {
      if (name === '<none>:<none>' || isNameInUse(image, name, users)) continue;
      try {
        await api.getImage(name).remove();
      } catch (error: unknown) {
        // It has gone meanwhile, or a container has come that uses it.
        if (!(error instanceof EngineError) || ![404, 409].includes(error.statusCode)) throw error;
      }
    }
  }
}
