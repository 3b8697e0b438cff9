/*
 * Declares what the page can ask about image registries: managing registries and their
 * credentials, searching for images and tags, and checking an image for updates. A `Registry` here
 * is the full type, while the registry events in `ImageEvents` drop its `secret` because the page
 * logs them.
 */
import type {
  ImageSearchOptions,
  ImageSearchResult,
  ImageTagsListOptions,
  Registry,
  RegistryCreateOptions,
  RegistryCredentials,
  RegistrySuggestedProvider,
} from '../image-registry.ts';
import type { ImageUpdateStatus } from '../image-update.ts';
import { area } from './area.ts';
import { request } from './operation.ts';

/**
 * A string given to `request` is the operation's name within the area where that differs from the
 * key the page calls; both sides depend on it.
 */
export const imageRegistry = area('image-registry', {
  getImageRegistries: request<[], Registry[]>('getRegistries'),
  getImageSuggestedRegistries: request<[], RegistrySuggestedProvider[]>('getSuggestedRegistries'),
  getImageRegistryProviderNames: request<[], string[]>('getProviderNames'),
  createImageRegistry: request<
    [providerName: string, registry: RegistryCreateOptions, cancellableTokenId?: number],
    void
  >('createRegistry'),
  updateImageRegistry: request<[registry: Registry, cancellableTokenId?: number], void>('updateRegistry'),
  unregisterImageRegistry: request<[registry: Registry], void>('unregisterRegistry'),
  /** Rejects with what is wrong with them. */
  checkImageCredentials: request<[credentials: RegistryCredentials], void>('checkCredentials'),
  /** Takes several names joined by commas too; true when one of them has credentials. */
  hasAuthconfigForImage: request<[names: string], boolean>(),

  searchImageInRegistry: request<[options: ImageSearchOptions], ImageSearchResult[]>('searchImages'),
  listImageTagsInRegistry: request<[options: ImageTagsListOptions], string[]>('listImageTags'),
  checkImageUpdateStatus: request<
    [imageReference: string, tag: string, localDigests: string[]],
    ImageUpdateStatus
  >(),
});
