/*
 * Gives each registered checker an id, tells the page's side when one comes or goes, and passes an
 * image on to the checker that an id names. The list of checkers lives in `ExtensionProviders`;
 * the disposable returned at registration is the way to take one out again.
 */
import type { ImageCheckerProvider, ImageCheckerProviderMetadata } from '@velkor-desktop/api';
import { type ApiSender, ApiSenderType } from '@velkor-desktop/core-api/api-sender';
import type { CancellationToken } from '@velkor-desktop/core-api/events/CancellationTokenSource';
import { Disposable } from '@velkor-desktop/core-api/events/Disposable';
import type { ExtensionDescriptor } from '@velkor-desktop/core-api/extension-descriptor';
import type { ImageCheckerInfo, ImageChecks } from '@velkor-desktop/core-api/image-checks';
import type { EngineImageInfo } from '@velkor-desktop/core-api/image-info';
import { inject, injectable } from 'inversify';
import { ExtensionProviders } from './ExtensionProviders.ts';

/** Keeps what extensions offer to examine images. */
@injectable()
export class ImageCheckerRegistry {
  readonly #providers = new ExtensionProviders<ImageCheckerProvider>();

  constructor(@inject(ApiSenderType) private readonly apiSender: ApiSender) {}

  registerImageCheckerProvider(
    extension: Pick<ExtensionDescriptor, 'id' | 'label'>,
    provider: ImageCheckerProvider,
    metadata?: ImageCheckerProviderMetadata,
  ): Disposable {
    // Without a label in the metadata, the extension's own is used. The first checker of
    // `acme.scan` gets the id `acme.scan-0`.
    const id = this.#providers.add(extension, provider, metadata);
    this.apiSender.send('image-checker-provider-update', { id });
    return Disposable.create(() => {
      // The entry goes before the event, so whoever lists the checkers on hearing it no longer
      // finds this one.
      this.#providers.remove(id);
      this.apiSender.send('image-checker-provider-remove', { id });
    });
  }

  getImageCheckerProviders(): ImageCheckerInfo[] {
    return this.#providers.list();
  }

  /**
   * Being `async`, it turns the error for an unknown id into a rejected promise.
   */
  async check(
    id: string,
    image: EngineImageInfo,
    token?: CancellationToken,
  ): Promise<ImageChecks | undefined> {
    return this.#providers.get(id).check(image, token);
  }
}
