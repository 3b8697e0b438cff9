/*
 * Lets an extension create providers and image files providers, and read the connections of all
 * providers. What it creates is owned by the extension. Queries and events come straight from the
 * provider registry, so they aren't limited to the extension's own providers.
 */
import type { ProviderNamespace, ProviderOptions } from '@velkor-desktop/api';
import type { AnalyzedExtension } from '../AnalyzedExtension.ts';
import { embedImage } from '../embedImage.ts';
import type { ApiServices } from './ApiServices.ts';

export function createProviders(
  extension: AnalyzedExtension,
  { providerRegistry, imageFilesRegistry }: Pick<ApiServices, 'providerRegistry' | 'imageFilesRegistry'>,
): ProviderNamespace {
  const { id, path, manifest } = extension;
  // Images are resolved against the extension's path. An icon that names a font is passed on, as
  // it holds no image to embed. The check for an object comes first because the in operator throws
  // on a string.
  const embedImages = ({
    icon,
    logo,
  }: NonNullable<ProviderOptions['images']>): ProviderOptions['images'] => ({
    icon: typeof icon === 'object' && 'fontId' in icon ? icon : embedImage(icon, path),
    logo: embedImage(logo, path),
  });
  return {
    // The images are set after the spread, so that the embedded ones replace those of the options.
    // Options without images keep undefined.
    createProvider: options =>
      extension.own(
        providerRegistry.createProvider(id, manifest.displayName, {
          ...options,
          images: options.images && embedImages(options.images),
        }),
      ),
    createImageFilesProvider: (provider, metadata) =>
      extension.own(imageFilesRegistry.create(extension.descriptor, provider, metadata)),
    getConnectionFactories: () => providerRegistry.getConnectionFactories(),
    getContainerConnections: () => providerRegistry.getContainerConnections(),
    getProviderLifecycleContext: (providerId, connection) =>
      providerRegistry.getMatchingProviderLifecycleContextByProviderId(providerId, connection),
    onDidUpdateProvider: providerRegistry.onDidUpdateProvider,
    onDidUpdateContainerConnection: providerRegistry.onDidUpdateContainerConnection,
    onDidUpdateKubernetesConnection: providerRegistry.onDidUpdateKubernetesConnection,
    onDidRegisterContainerConnection: providerRegistry.onDidRegisterContainerConnection,
    onDidUnregisterContainerConnection: providerRegistry.onDidUnregisterContainerConnection,
    onDidSetConnectionFactory: providerRegistry.onDidSetConnectionFactory,
    onDidUnsetConnectionFactory: providerRegistry.onDidUnsetConnectionFactory,
  };
}
