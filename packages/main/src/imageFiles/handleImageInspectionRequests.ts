/*
 * Connects the page's requests for image checks and filesystem layers to the registries that
 * answer them. Both take one path: the engine and image ids become full image information, the
 * token id becomes a cancellation token, and then the registry is asked. Layers are packed before
 * they go back to the page.
 */
import type { HandlersOf } from '@velkor-desktop/core-api/bridge/area';
import { imageCheckers } from '@velkor-desktop/core-api/bridge/imageCheckers';
import { imageFiles } from '@velkor-desktop/core-api/bridge/imageFiles';
import type { CancellationToken } from '@velkor-desktop/core-api/events/CancellationTokenSource';
import type { EngineImageInfo } from '@velkor-desktop/core-api/image-info';
import { packLayers } from '@velkor-desktop/core-api/images/packLayers';
import type { ImageListings } from '../engines/images/ImageListings.ts';
import type { ImageCheckerRegistry } from '../imageCheckers/ImageCheckerRegistry.ts';
import type { PageRequests } from '../ipc/PageRequests.ts';
import type { CancellationTokenRegistry } from '../tasks/CancellationTokenRegistry.ts';
import type { ImageFilesRegistry } from './ImageFilesRegistry.ts';

type Inspect<Result> = (id: string, image: EngineImageInfo, token?: CancellationToken) => Promise<Result>;

/** Answers the page's requests to extensions that look into images. */
export function handleImageInspectionRequests(
  requests: PageRequests,
  { checkers, files }: { checkers: ImageCheckerRegistry; files: ImageFilesRegistry },
  images: Pick<ImageListings, 'getImageInfo'>,
  cancellationTokenRegistry: CancellationTokenRegistry,
): void {
  // Lets an inspection be called with plain ids. The image is looked up first, so a failed lookup
  // rejects the request before the inspection starts. The token is fetched after that wait, not
  // when the request arrives.
  const byImageId =
    <Result>(inspect: Inspect<Result>) =>
    async (id: string, engineId: string, imageId: string, tokenId?: number): Promise<Result> =>
      inspect(id, await images.getImageInfo(engineId, imageId), cancellationTokenRegistry.getToken(tokenId));

  requests.answer(imageCheckers, checkers, {
    imageCheck: byImageId((...args) => checkers.check(...args)),
  } satisfies Partial<HandlersOf<typeof imageCheckers>>);
  requests.answer(imageFiles, files, {
    imageGetFilesystemLayers: byImageId(async (...args) => {
      // A missing result goes back as it is; only real layers reach `packLayers`.
      const layers = await files.getFilesystemLayers(...args);
      return layers && packLayers(layers);
    }),
  } satisfies Partial<HandlersOf<typeof imageFiles>>);
}
