/*
 * Lets an extension add, remove and suggest image registries, and follow their changes through the
 * registry's own events. A registered provider is owned by the extension; registries and
 * suggestions are passed on without that, and registries are taken away through
 * unregisterRegistry.
 */
import type { RegistryNamespace } from '@velkor-desktop/api';
import type { AnalyzedExtension } from '../AnalyzedExtension.ts';
import type { ApiServices } from './ApiServices.ts';

export function createRegistries(
  extension: AnalyzedExtension,
  { imageRegistry }: Pick<ApiServices, 'imageRegistry'>,
): RegistryNamespace {
  return {
    registerRegistry: registry => imageRegistry.registerRegistry(registry),
    unregisterRegistry: registry => imageRegistry.unregisterRegistry(registry),
    suggestRegistry: suggested => imageRegistry.suggestRegistry(suggested),
    registerRegistryProvider: provider => extension.own(imageRegistry.registerRegistryProvider(provider)),
    onDidRegisterRegistry: imageRegistry.onDidRegisterRegistry,
    onDidUpdateRegistry: imageRegistry.onDidUpdateRegistry,
    onDidUnregisterRegistry: imageRegistry.onDidUnregisterRegistry,
  };
}
