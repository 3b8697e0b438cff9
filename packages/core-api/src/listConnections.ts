/*
 * Joins a provider's three lists into one new array: container engines first, then Kubernetes
 * clusters, then virtual machines.
 */
import type { ProviderConnectionInfo } from './provider-connection-info.ts';
import type { ProviderInfo } from './provider-info.ts';

export function listConnections({
  containerConnections,
  kubernetesConnections,
  vmConnections,
}: ProviderInfo): ProviderConnectionInfo[] {
  return [...containerConnections, ...kubernetesConnections, ...vmConnections];
}
