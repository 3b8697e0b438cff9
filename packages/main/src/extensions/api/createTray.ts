/*
 * Lets an extension add items to the tray menu, either on their own or under a provider. Both
 * kinds of registration are owned by the extension, which ties them to its life.
 */
import type { TrayNamespace } from '@velkor-desktop/api';
import type { AnalyzedExtension } from '../AnalyzedExtension.ts';
import type { ApiServices } from './ApiServices.ts';

export function createTray(
  extension: AnalyzedExtension,
  { trayMenuRegistry }: Pick<ApiServices, 'trayMenuRegistry'>,
): TrayNamespace {
  return {
    registerMenuItem: item => extension.own(trayMenuRegistry.registerMenuItem(item)),
    registerProviderMenuItem: (providerId, item) =>
      extension.own(trayMenuRegistry.registerProviderMenuItem(providerId, item)),
  };
}
