/*
 * Connects an extension to the shared registry of authentication providers, passing its descriptor
 * along when it asks for a session and tying the providers it registers to its lifetime.
 */
import type { AuthenticationNamespace } from '@velkor-desktop/api';
import type { AnalyzedExtension } from '../AnalyzedExtension.ts';
import { embedImage } from '../embedImage.ts';
import type { ApiServices } from './ApiServices.ts';

export function createAuthentication(
  extension: AnalyzedExtension,
  { authenticationProviderRegistry: registry }: Pick<ApiServices, 'authenticationProviderRegistry'>,
): AuthenticationNamespace {
  const embed = (image?: Parameters<typeof embedImage>[0]) => embedImage(image, extension.path);
  return {
    getSession: (providerId, scopes, options) =>
      registry.getSession(extension.descriptor, providerId, scopes, options),
    registerAuthenticationProvider: (id, label, provider, options) => {
      const images = options?.images && {
        icon: embed(options.images.icon),
        logo: embed(options.images.logo),
      };
      // A copy with embedded images, so the extension's own options stay unchanged; without
      // options it stays undefined.
      const own = options && { ...options, images };
      return extension.own(registry.registerAuthenticationProvider(id, label, provider, own));
    },
    onDidChangeSessions: registry.onDidChangeSessions,
  };
}
