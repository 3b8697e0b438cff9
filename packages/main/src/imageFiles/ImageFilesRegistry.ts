/*
 * Keeps the providers of image files, and turns the layers that one of them finds into file trees.
 * A context value says whether there is any provider, and it is updated with each registration and
 * removal; the setting declared in `init` depends on it. Extensions receive an `ImageFilesImpl`
 * from `create`, which serves both to fill layers and to end the registration.
 */
import type { ImageFilesProvider, ImageFilesProviderMetadata } from '@velkor-desktop/api';
import { type ApiSender, ApiSenderType } from '@velkor-desktop/core-api/api-sender';
import { IConfigurationRegistry } from '@velkor-desktop/core-api/configuration';
import type { CancellationToken } from '@velkor-desktop/core-api/events/CancellationTokenSource';
import { Disposable } from '@velkor-desktop/core-api/events/Disposable';
import type { ExtensionDescriptor } from '@velkor-desktop/core-api/extension-descriptor';
import type { ImageFilesInfo, ImageFilesystemLayers } from '@velkor-desktop/core-api/image-files';
import type { EngineImageInfo } from '@velkor-desktop/core-api/image-info';
import { inject, injectable } from 'inversify';
import { ContextRegistry } from '../context/ContextRegistry.ts';
import { ExtensionProviders } from '../imageCheckers/ExtensionProviders.ts';
import { ImageFilesImpl } from './ImageFilesImpl.ts';
import { toFilesystemLayers } from './toFilesystemLayers.ts';

/**
 * Used both as the context key and as the setting's `when` condition, so the two must stay the
 * same.
 */
const HAS_PROVIDER = 'imageFiles.hasProvider';

/** Keeps what extensions offer to look into images, and makes file trees of what they find. */
@injectable()
export class ImageFilesRegistry {
  readonly #providers = new ExtensionProviders<ImageFilesProvider>();

  constructor(
    @inject(ApiSenderType) private readonly apiSender: ApiSender,
    @inject(IConfigurationRegistry) private readonly configurationRegistry: IConfigurationRegistry,
    @inject(ContextRegistry) private readonly contextRegistry: ContextRegistry,
  ) {}

  /**
   * Has to run before the first `create`, since it sets the context value to `false` whatever is
   * registered.
   */
  init(): void {
    this.contextRegistry.setValue(HAS_PROVIDER, false);
    this.configurationRegistry.registerConfigurations([
      {
        id: 'preferences.userConfirmation',
        title: 'Image Files',
        type: 'object',
        properties: {
          'userConfirmation.fetchImageFiles': {
            description: 'Ask before fetching image layers when entering the Files tab',
            type: 'boolean',
            default: true,
            when: HAS_PROVIDER,
          },
        },
      },
    ]);
  }

  create(
    extension: Pick<ExtensionDescriptor, 'id' | 'label'>,
    provider: ImageFilesProvider,
    metadata?: ImageFilesProviderMetadata,
  ): ImageFilesImpl {
    const id = this.#providers.add(extension, provider, metadata);
    // Set before the event goes out, so the value is already true for whoever reacts to it.
    this.contextRegistry.setValue(HAS_PROVIDER, true);
    this.apiSender.send('image-files-provider-update', { id });
    // Handed to the `ImageFilesImpl`, whose `dispose` runs it. The id becomes free here, and the
    // extension's next provider can get it.
    const registration = Disposable.create(() => {
      this.#providers.remove(id);
      // Counted after the removal: with two providers, the first disposal leaves the value true
      // and the second makes it false. Counted earlier, the last provider would still be included.
      this.contextRegistry.setValue(HAS_PROVIDER, this.#providers.size > 0);
      this.apiSender.send('image-files-provider-remove', { id });
    });
    return new ImageFilesImpl(id, registration);
  }

  getImageFilesProviders(): ImageFilesInfo[] {
    return this.#providers.list();
  }

  /**
   * An unknown id rejects the promise, as `get` throws inside an `async` method.
   */
  async getFilesystemLayers(
    id: string,
    image: EngineImageInfo,
    token?: CancellationToken,
  ): Promise<ImageFilesystemLayers | undefined> {
    const found = await this.#providers.get(id).getFilesystemLayers(image, token);
    // A provider may answer nothing; that passes through as undefined instead of becoming an empty
    // list of layers.
    return found && { layers: await toFilesystemLayers(found.layers) };
  }
}
