/*
 * Joins a provider's three kinds of connections into one new list: container ones first, then
 * Kubernetes, then virtual machines.
 */
import type { ProviderConnectionInfo } from '@velkor-desktop/core-api/provider-connection-info';
import type { ProviderInfo } from '@velkor-desktop/core-api/provider-info';

export function listConnections({
  containerConnections,
  kubernetesConnections,
  vmConnections,
}: ProviderInfo): ProviderConnectionInfo[] {
  return [...containerConnections, ...kubernetesConnections, ...vmConnections];
}
