/*
 * Turns a list of images into one result for each of their tags, or one for the image itself if it
 * has no tags or can't be inspected. Each tag is checked against its registry, and pulled again
 * through `ImageTransfers` only if there is something newer. Images and tags run side by side, and
 * failures become results at the level where they occur, so the summary for telemetry covers them
 * too.
 */
import type { EngineObjectRef } from '@velkor-desktop/core-api/engine-info';
import type { ImageUpdateResult } from '@velkor-desktop/core-api/image-update';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import type { UsageTracker } from '../../host/UsageTracker.ts';
import { extractImageDataFromImageName } from '../../imageRegistry/ImageReferenceParts.ts';
import type { RegistryCredentials } from '../../imageRegistry/RegistryCredentials.ts';
import { DANGLING_IMAGE_MESSAGE } from '../../imageRegistry/RemoteImages.ts';
import type { EngineConnections } from '../connections/EngineConnections.ts';
import type { ImageTransfers } from './ImageTransfers.ts';

/** Looks for newer versions of the images that engines have, and fetches them. */
export class ImageUpdates {
  constructor(
    private readonly connections: EngineConnections,
    private readonly transfers: Pick<ImageTransfers, 'renewImage'>,
    private readonly telemetry: UsageTracker,
    private readonly registries: RegistryCredentials,
  ) {}

  /** Answers what became of each tag. One that fails keeps no other from being updated. */
  async updateImages(images: EngineObjectRef[], signal?: AbortSignal): Promise<ImageUpdateResult[]> {
    // The pair is written as JSON so that two different pairs can't give the same key. An image
    // listed twice would otherwise be pulled twice at once and counted twice.
    const distinct = new Map(images.map(image => [JSON.stringify([image.engineId, image.id]), image]));
    const results = await Promise.all([...distinct.values()].map(image => this.#updateImage(image, signal)));
    const entries = results.flat();
    const count = (status: string): number => entries.filter(entry => entry.status === status).length;
    this.telemetry.track('updateImages', {
      count: entries.length,
      updated: count('updated'),
      upToDate: count('normal'),
      skipped: count('skipped'),
      failed: count('error'),
    });
    return entries;
  }

  async #updateImage({ engineId, id }: EngineObjectRef, signal?: AbortSignal): Promise<ImageUpdateResult[]> {
    try {
      // Looked up within the `try`, so an engine that can't be found fails its own images and not
      // the whole list.
      const { api, libvelkorApi } = this.connections.getMatchingProvider(engineId);
      const { Id, RepoTags, RepoDigests } = await api.getImage(id).inspect();
      if (!RepoTags?.length) {
        return [{ imageRef: id, updated: false, status: 'skipped', message: DANGLING_IMAGE_MESSAGE }];
      }
      const digests = RepoDigests ?? [];
      // Other engines give digests to what they have built, too. Docker does with containerd's store, where images go by them.
      const areFromRegistry = !libvelkorApi && !digests.some(digest => digest.endsWith(Id));
      // Awaited here, as a promise returned without it would reject outside this `try`.
      return await Promise.all(
        RepoTags.map(tag => this.#updateTag(engineId, tag, digests, areFromRegistry, signal)),
      );
    } catch (error: unknown) {
      return [failureOf(id, error)];
    }
  }

  async #updateTag(
    engineId: string,
    imageRef: string,
    digests: string[],
    areFromRegistry: boolean,
    signal?: AbortSignal,
  ): Promise<ImageUpdateResult> {
    try {
      const { tag } = extractImageDataFromImageName(imageRef);
      const { updateAvailable, status, message } = await this.registries.images.checkImageUpdateStatus(
        imageRef,
        tag,
        digests,
        areFromRegistry,
      );
      // Status and message are those of the check, so a tag without an update need not be
      // `normal`.
      if (!updateAvailable) return { imageRef, updated: false, status, message };
      // The check takes no signal, so an abort during it is noticed only here, before a pull
      // starts. It ends as an `error` result for this tag; `updateImages` doesn't reject.
      signal?.throwIfAborted();
      await this.transfers.renewImage(engineId, imageRef, signal);
      return { imageRef, updated: true, status: 'updated', message: 'Image updated successfully' };
    } catch (error: unknown) {
      return failureOf(imageRef, error);
    }
  }
}

/**
 * The result keeps only the message, so the error itself, with its stack, goes to the console.
 */
function failureOf(imageRef: string, error: unknown): ImageUpdateResult {
  console.error(`Error updating image ${imageRef}`, error);
  return { imageRef, updated: false, status: 'error', message: messageOf(error) };
}
