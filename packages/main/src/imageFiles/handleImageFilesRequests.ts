/*
 * Connects the page's requests about image files to the registry. For the layers, the page sends
 * ids, which are exchanged here for the image's details and the cancellation token.
 */
import { imageFiles } from '@velkor-desktop/core-api/bridge/imageFiles';
import type { ImageListings } from '../engines/images/ImageListings.ts';
import type { PageRequests } from '../ipc/PageRequests.ts';
import type { CancellationTokenRegistry } from '../tasks/CancellationTokenRegistry.ts';
import type { ImageFilesRegistry } from './ImageFilesRegistry.ts';

/** Answers the page's requests about the files in images. */
export function handleImageFilesRequests(
  requests: PageRequests,
  registry: ImageFilesRegistry,
  images: Pick<ImageListings, 'getImageInfo'>,
  cancellationTokenRegistry: CancellationTokenRegistry,
): void {
  requests.answer(imageFiles, registry, {
    // The image is looked up before the provider is asked, so an unknown image fails the request
    // without reaching the provider.
    imageGetFilesystemLayers: async (
      providerId: string,
      engineId: string,
      imageId: string,
      tokenId?: number,
    ) =>
      registry.getFilesystemLayers(
        providerId,
        await images.getImageInfo(engineId, imageId),
        cancellationTokenRegistry.getToken(tokenId),
      ),
  });
}
