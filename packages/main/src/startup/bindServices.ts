/*
 * Connects the interfaces and symbols that services ask for with the classes that fulfil them.
 * Most entries are aliases made with toService: asking for the interface makes the container look
 * up the class, so the class's own scope decides which instance comes back. The engine resources
 * are put together from several parts by a function when they are asked for.
 */
import { IConfigurationRegistry } from '@velkor-desktop/core-api/configuration';
import type { Container } from 'inversify';
import { ConfigurationRegistry } from '../configuration/ConfigurationRegistry.ts';
import { MacManagedPreferences } from '../configuration/MacManagedPreferences.ts';
import { ManagedConfiguration } from '../configuration/ManagedConfiguration.ts';
import { ContainerProviderRegistry } from '../engines/ContainerProviderRegistry.ts';
import { ContributionManager } from '../extensions/dockerDesktop/ContributionManager.ts';
import { DockerDesktopImages } from '../extensions/dockerDesktop/DockerDesktopImages.ts';
import { ImageExtensionFiles } from '../extensions/dockerDesktop/ImageExtensionFiles.ts';
import type { Host } from '../host/Host.ts';
import { isMac } from '../host/platform.ts';
import { UsageTracker } from '../host/UsageTracker.ts';
import { ImageRegistry } from '../imageRegistry/ImageRegistry.ts';
import { RegistryCredentials } from '../imageRegistry/RegistryCredentials.ts';
import { unite } from '../ipc/unite.ts';
import { KubernetesClient } from '../kubernetes/KubernetesClient.ts';
import { KubernetesHealths } from '../kubernetes/KubernetesHealths.ts';
import {
  ContributedPages,
  EngineResources,
  ProviderIds,
  WebviewPages,
} from '../navigation/NavigationTargets.ts';
import { ProviderRegistry } from '../providers/ProviderRegistry.ts';
import { PinnableProviders } from '../statusbar/PinnableProviders.ts';
import { Telemetry } from '../telemetry/Telemetry.ts';
import { WebviewRegistry } from '../webviews/WebviewRegistry.ts';

/** Says which class stands for which interface. Services that are asked for by their own class need no binding. */
export function bindServices(container: Container, host: Host): void {
  // On other platforms nothing is bound to ManagedConfiguration here. This is a binding of its own
  // with `to`, not an alias like those below.
  if (isMac(host)) container.bind(ManagedConfiguration).to(MacManagedPreferences);
  container.bind(IConfigurationRegistry).toService(ConfigurationRegistry);
  container.bind(WebviewPages).toService(WebviewRegistry);
  container.bind(ContributedPages).toService(ContributionManager);
  // ProviderIds and PinnableProviders both lead to ProviderRegistry, so navigation and the status
  // bar's pins draw on one class, each through its own narrow interface.
  container.bind(ProviderIds).toService(ProviderRegistry);
  container.bind(PinnableProviders).toService(ProviderRegistry);
  container.bind(DockerDesktopImages).toService(ImageExtensionFiles);
  container.bind(UsageTracker).toService(Telemetry);
  container.bind(RegistryCredentials).toService(ImageRegistry);
  container.bind(KubernetesHealths).toService(KubernetesClient);
  // The function runs when EngineResources is resolved, not while the bindings are made, so
  // ContainerProviderRegistry isn't created by this call.
  container.bind<EngineResources>(EngineResources).toDynamicValue(context => {
    const { containerListings, images, volumes, pods } = context.get(ContainerProviderRegistry);
    return unite(containerListings, images, volumes, pods);
  });
}
