import type { ConfigurationScopeName } from '@velkor-desktop/core-api/configuration';
import type { ProviderConnectionInfo } from '@velkor-desktop/core-api/provider-connection-info';

/** Where the settings of each kind of connection are declared. */
export const connectionScopes: Record<ProviderConnectionInfo['connectionType'], ConfigurationScopeName> = {
  container: 'ContainerConnection',
  kubernetes: 'KubernetesConnection',
  vm: 'VmConnection',
};
