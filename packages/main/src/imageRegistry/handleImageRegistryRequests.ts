/*
 * Answers the page's requests about image registries by handing each to the registry, or to the
 * client and images it holds. The type of the table ties the answers to the bridge's declaration
 * of the area.
 */
import type { HandlersOf } from '@velkor-desktop/core-api/bridge/area';
import { imageRegistry } from '@velkor-desktop/core-api/bridge/imageRegistry';
import type { PageRequests } from '../ipc/PageRequests.ts';
import type { CancellationTokenRegistry } from '../tasks/CancellationTokenRegistry.ts';
import { cancellableBy } from '../tasks/cancellableBy.ts';
import type { ImageRegistry } from './ImageRegistry.ts';

export function handleImageRegistryRequests(
  requests: PageRequests,
  registry: ImageRegistry,
  tokens: CancellationTokenRegistry,
): void {
  const { client, images } = registry;
  const answers: HandlersOf<typeof imageRegistry> = {
    getImageRegistries: () => registry.getRegistries(),
    getImageSuggestedRegistries: () => registry.getSuggestedRegistries(),
    getImageRegistryProviderNames: () => registry.getProviderNames(),
    // Awaited but not returned: the page learns that the creation ended or failed, and gets no
    // value from it.
    createImageRegistry: async (providerName, options, tokenId) => {
      await registry.createRegistry(providerName, options, cancellableBy(tokens, tokenId).signal);
    },
    updateImageRegistry: (changed, tokenId) =>
      registry.updateRegistry(changed, cancellableBy(tokens, tokenId).signal),
    unregisterImageRegistry: removed => registry.unregisterRegistry(removed),
    checkImageCredentials: ({ serverUrl, username, secret }) =>
      client.checkCredentials(serverUrl, username, secret),
    // The names come as one string: for "a,b" it asks for a, and for b only if a has no
    // credentials. The page gets a yes or no, never the credentials themselves.
    hasAuthconfigForImage: names =>
      names.split(',').some(name => registry.getAuthconfigForImage(name) !== undefined),
    searchImageInRegistry: options => images.searchImages(options),
    listImageTagsInRegistry: options => images.listImageTags(options),
    checkImageUpdateStatus: (image, tag, localDigests) =>
      images.checkImageUpdateStatus(image, tag, localDigests),
  };
  requests.answer(imageRegistry, answers);
}
