import type { ProviderInfo } from '@velkor-desktop/core-api/provider-info';
import type { ProviderRegistry } from './ProviderRegistry.ts';
import type { RegisteredProvider } from './RegisteredProvider.ts';

type ProviderParts = Pick<ProviderRegistry, 'connections' | 'cleanups' | 'installations' | 'lifecycles'>;

/** Describes a provider as it is now. */
export function createProviderInfo(
  provider: RegisteredProvider,
  { connections, cleanups, installations, lifecycles }: ProviderParts,
): ProviderInfo {
  const { internalId } = provider;
  const { infos } = connections;
  const update = installations.getUpdate(internalId);
  const hasLifecycle = lifecycles.getProviderLifecycle(internalId) !== undefined;
  const container = provider.getConnectionFactory('container');
  const kubernetes = provider.getConnectionFactory('kubernetes');
  const vm = provider.getConnectionFactory('vm');
  return {
    id: provider.id,
    internalId,
    extensionId: provider.extensionId,
    name: provider.name,
    status: provider.status,
    version: provider.version,
    links: provider.links,
    images: provider.images,
    detectionChecks: provider.detectionChecks,
    warnings: provider.warnings,
    emptyConnectionMarkdownDescription: provider.emptyConnectionMarkdownDescription,

    containerConnections: provider.containerConnections.map(connection =>
      infos.getProviderContainerConnectionInfo(connection),
    ),
    kubernetesConnections: provider.kubernetesConnections.map(connection =>
      infos.getProviderKubernetesConnectionInfo(connection),
    ),
    vmConnections: provider.vmConnections.map(connection => infos.getProviderVmConnectionInfo(connection)),

    containerProviderConnectionCreation: container !== undefined,
    kubernetesProviderConnectionCreation: kubernetes?.create !== undefined,
    vmProviderConnectionCreation: vm?.create !== undefined,
    containerProviderConnectionInitialization: container?.initialize !== undefined,
    kubernetesProviderConnectionInitialization: kubernetes?.initialize !== undefined,
    vmProviderConnectionInitialization: vm?.initialize !== undefined,
    containerProviderConnectionCreationDisplayName: container?.creationDisplayName,
    kubernetesProviderConnectionCreationDisplayName: kubernetes?.creationDisplayName,
    vmProviderConnectionCreationDisplayName: vm?.creationDisplayName,
    containerProviderConnectionCreationButtonTitle: container?.creationButtonTitle,
    kubernetesProviderConnectionCreationButtonTitle: kubernetes?.creationButtonTitle,
    vmProviderConnectionCreationButtonTitle: vm?.creationButtonTitle,

    installationSupport: installations.hasInstallation(internalId),
    cleanupSupport: cleanups.hasCleanup(internalId),
    updateInfo: update && { version: update.version },
    lifecycleMethods: hasLifecycle ? ['start', 'stop'] : undefined,
    canStart: hasLifecycle,
    canStop: hasLifecycle,
  };
}
