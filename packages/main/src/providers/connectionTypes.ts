import type {
  ContainerProviderConnection,
  KubernetesProviderConnection,
  ProviderConnection,
} from '@velkor-desktop/api';

export function isContainerConnection(
  connection: ProviderConnection,
): connection is ContainerProviderConnection {
  return connection.endpoint !== undefined && 'socketPath' in connection.endpoint;
}

export function isKubernetesConnection(
  connection: ProviderConnection,
): connection is KubernetesProviderConnection {
  return connection.endpoint !== undefined && 'apiURL' in connection.endpoint;
}
