/*
 * Connects the page's requests about checkers to the registry. The page knows images and
 * cancellation tokens by their ids only, so `imageCheck` looks both up before it calls the
 * registry.
 */
import { imageCheckers } from '@velkor-desktop/core-api/bridge/imageCheckers';
import type { ImageListings } from '../engines/images/ImageListings.ts';
import type { PageRequests } from '../ipc/PageRequests.ts';
import type { CancellationTokenRegistry } from '../tasks/CancellationTokenRegistry.ts';
import type { ImageCheckerRegistry } from './ImageCheckerRegistry.ts';

/** Answers the page's requests about what examines images. */
export function handleImageCheckerRequests(
  requests: PageRequests,
  registry: ImageCheckerRegistry,
  images: Pick<ImageListings, 'getImageInfo'>,
  cancellationTokenRegistry: CancellationTokenRegistry,
): void {
  requests.answer(imageCheckers, registry, {
    // The image is awaited first; when it can't be found, the request fails and no checker is
    // called.
    imageCheck: async (checkerId: string, engineId: string, imageId: string, tokenId?: number) =>
      registry.check(
        checkerId,
        await images.getImageInfo(engineId, imageId),
        cancellationTokenRegistry.getToken(tokenId),
      ),
  });
}
