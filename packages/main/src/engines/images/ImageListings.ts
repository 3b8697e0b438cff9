/*
 * Asks one engine, or all attached ones at the same time, for their images and joins the answers
 * into one flat list. For each engine `#listImagesOf` picks the API, and `#complete` adds the
 * origin, the final id and digest, and the manifest entries. An engine whose listing fails is
 * logged and adds nothing, so the others still show.
 */
import { LibvelkorApiSettings } from '@velkor-desktop/core-api';
import type { ImageListOptions } from '@velkor-desktop/core-api/bridge/images';
import type { IConfigurationRegistry } from '@velkor-desktop/core-api/configuration';
import type { EngineImageInfo } from '@velkor-desktop/core-api/image-info';
import { requireDefined } from '../../errors/requireDefined.ts';
import type { VelkorImage, VelkorImageQuery } from '../client/LibvelkorApiExtension.ts';
import type { EngineAnswers, Patience } from '../connections/EngineAnswers.ts';
import type { AttachedProvider, EngineConnections } from '../connections/EngineConnections.ts';
import { typedOriginOf } from '../connections/originOf.ts';
import { isManifestHeuristic } from './isManifestHeuristic.ts';
import { moveDigests } from './moveDigests.ts';

/** Lists the images of all engines. */
export class ImageListings {
  constructor(
    private readonly connections: EngineConnections,
    private readonly configurationRegistry: IConfigurationRegistry,
    private readonly answers: EngineAnswers,
  ) {}

  /**
   * A plain call has `brief` patience. A connection, `all` or `filters` makes it `limited`, unless
   * the caller passes its own.
   */
  async listImages(
    { provider: connection, all = false, filters }: ImageListOptions = {},
    patience: Patience = connection || all || filters ? 'limited' : 'brief',
  ): Promise<EngineImageInfo[]> {
    const providers = connection
      ? [this.connections.getMatchingContainerProvider(connection)]
      : this.connections.attached;
    const query = { all, digests: true, filters };
    const lists = await Promise.all(
      providers.map(async provider => {
        try {
          const list = () => this.#listImagesOf(provider, query);
          return await this.answers.ask(provider, 'listing images', list, patience);
        } catch (error: unknown) {
          console.error(`Error listing images from provider ${provider.name} (${provider.id}):`, error);
          return [];
        }
      }),
    );
    return lists.flat();
  }

  async getImageInfo(engineId: string, imageId: string): Promise<EngineImageInfo> {
    const { connection } = this.connections.getMatchingProvider(engineId);
    const images = await this.listImages({ provider: connection });
    // `imageId` has to be in the form that `#complete` gives out, with `sha256:` where that is
    // added. A failed listing is empty and thus ends in the same error.
    const image = images.find(({ Id, engineId: id }) => id === engineId && Id === imageId);
    return requireDefined(image, `Image ${imageId} not found on engine ${engineId}`);
  }

  async #listImagesOf(provider: AttachedProvider, query: VelkorImageQuery): Promise<EngineImageInfo[]> {
    const { api, libvelkorApi } = provider;
    // Read at each listing, so a changed setting counts from the next one on. The native API also
    // has to be there, else the compatible one is used.
    const isNative = this.configurationRegistry
      .getConfiguration(LibvelkorApiSettings.SectionName)
      .get(LibvelkorApiSettings.ForImageList, false);
    const images: VelkorImage[] =
      libvelkorApi && isNative ? await libvelkorApi.velkorListImages(query) : await api.listImages(query);
    return Promise.all(images.map(image => this.#complete(moveDigests(image), provider)));
  }

  async #complete(image: VelkorImage, provider: AttachedProvider): Promise<EngineImageInfo> {
    const { isManifestList, ...fields } = image;
    const origin = typedOriginOf(provider);
    // What the engine says wins, even `false`; the heuristic decides only where it says nothing.
    const isManifest = isManifestList ?? isManifestHeuristic(image, origin.engineType);
    // An image with a `Digest` gets the prefix: `ab12` becomes `sha256:ab12`. Without one, the id
    // stays as it is and serves as the digest too.
    const Id = image.Digest ? `sha256:${image.Id}` : image.Id;
    return {
      ...fields,
      ...origin,
      Id,
      Digest: image.Digest ?? Id,
      isManifest,
      manifests: isManifest ? await this.#listManifestEntries(image, provider) : undefined,
    };
  }

  async #listManifestEntries({ Id }: VelkorImage, { libvelkorApi }: AttachedProvider) {
    try {
      // Takes the id as the engine gave it, without the added prefix. A failure costs the image
      // only its `manifests`, not its place in the list.
      return (await libvelkorApi?.velkorInspectManifest(Id))?.manifests;
    } catch (error: unknown) {
      console.error('Error while inspecting manifest', error);
      return undefined;
    }
  }
}
