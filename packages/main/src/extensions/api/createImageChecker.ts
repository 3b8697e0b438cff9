/*
 * Lets an extension register image checkers. The registry gets the extension's descriptor along
 * with the provider, and the registration is owned by the extension, so that it can end with it.
 */
import type { ImageCheckerNamespace } from '@velkor-desktop/api';
import type { AnalyzedExtension } from '../AnalyzedExtension.ts';
import type { ApiServices } from './ApiServices.ts';

export function createImageChecker(
  extension: AnalyzedExtension,
  { imageCheckerRegistry }: Pick<ApiServices, 'imageCheckerRegistry'>,
): ImageCheckerNamespace {
  return {
    registerImageCheckerProvider: (provider, metadata) =>
      extension.own(
        imageCheckerRegistry.registerImageCheckerProvider(extension.descriptor, provider, metadata),
      ),
  };
}
