/*
 * Lets an extension move the user through the application's pages and add routes of its own. Fixed
 * pages are forwarded to the navigation manager. Routes and history entries are bound to the
 * extension's id, which is read once at creation, so that two extensions can use the same route
 * name without a clash.
 */
import type { NavigationNamespace } from '@velkor-desktop/api';
import type { AnalyzedExtension } from '../AnalyzedExtension.ts';
import { embedImage } from '../embedImage.ts';
import type { ApiServices } from './ApiServices.ts';

export function createNavigation(
  extension: AnalyzedExtension,
  { navigationManager }: Pick<ApiServices, 'navigationManager'>,
): NavigationNamespace {
  const { id, path } = extension;
  return {
    navigateToDashboard: async () => navigationManager.navigateToDashboard(),
    navigateToContainers: async () => navigationManager.navigateToContainers(),
    navigateToContainer: navigationManager.navigateToContainer,
    navigateToContainerLogs: navigationManager.navigateToContainerLogs,
    navigateToContainerInspect: navigationManager.navigateToContainerInspect,
    navigateToContainerTerminal: navigationManager.navigateToContainerTerminal,
    navigateToImages: async () => navigationManager.navigateToImages(),
    navigateToImage: navigationManager.navigateToImage,
    navigateToImageRun: navigationManager.navigateToImageRun,
    navigateToImageBuild: async () => navigationManager.navigateToImageBuild(),
    navigateToVolumes: async () => navigationManager.navigateToVolumes(),
    navigateToVolume: (name, engineId) => navigationManager.navigateToVolume(name, engineId),
    navigateToPods: async () => navigationManager.navigateToPods(),
    // Kubernetes pods are refused before the manager is asked. As the method is async, the caller
    // sees a rejected promise, not a synchronous throw.
    async navigateToPod(kind, name, engineId) {
      if (kind === 'kubernetes') {
        throw new Error("Use 'kubernetes' route to navigate to Kubernetes pods.");
      }
      await navigationManager.navigateToPod(kind, name, engineId);
    },
    navigateToContribution: name => navigationManager.navigateToContribution(name),
    navigateToWebview: webviewId => navigationManager.navigateToWebview(webviewId),
    navigateToAuthentication: async () => navigationManager.navigateToAuthentication(),
    navigateToResources: async () => navigationManager.navigateToResources(),
    navigateToCliTools: async () => navigationManager.navigateToCliTools(),
    navigateToEditProviderContainerConnection: connection =>
      navigationManager.navigateToEditProviderContainerConnection(connection),
    navigateToCreateProviderConnection: providerId =>
      navigationManager.navigateToCreateProviderConnection(providerId),
    // Without an argument, or with undefined, an extension gets its own onboarding.
    navigateToOnboarding: (extensionId = id) => navigationManager.navigateToOnboarding(extensionId),
    navigateToExtensionsCatalog: async options => navigationManager.navigateToExtensionsCatalog(options),

    // The route is stored under the extension's id: 'details' of 'acme.one' becomes
    // 'acme.one.details'. Without search the entry stays undefined. A missing label falls back to
    // the descriptor's, and an icon that yields nothing to the descriptor's icon, then to an empty
    // string.
    register: (routeId, commandId, search) =>
      extension.own(
        navigationManager.registerRoute({
          routeId: `${id}.${routeId}`,
          commandId,
          searchEntry: search && {
            label: search.label ?? extension.descriptor.label,
            icon: embedImage(search.icon, path) ?? extension.descriptor.icon ?? '',
          },
        }),
      ),
    // Must build the same prefix as register, or the route isn't found. The remaining arguments go
    // on as one array.
    navigate: (routeId, ...args) => navigationManager.navigateToRoute(`${id}.${routeId}`, args),
    pushHistoryEntry: entry => navigationManager.pushHistoryEntry(id, entry),
    // The id goes ahead of the listener's arguments, as it does for the pushed entries.
    onDidNavigateToHistoryEntry: (...subscription) =>
      navigationManager.onDidNavigateToHistoryEntry(id, ...subscription),
  };
}
