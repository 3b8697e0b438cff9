import type { ProviderInfo } from '@velkor-desktop/core-api/provider-info';

/** What the status bar tells of a provider: its connections of the first kind that it has, or else itself. */
export function listShownConnections(provider: ProviderInfo): readonly { name: string; status: string }[] {
  const { containerConnections, kubernetesConnections, vmConnections } = provider;
  const kinds = [containerConnections, kubernetesConnections, vmConnections];
  return kinds.find(({ length }) => length > 0) ?? [provider];
}
