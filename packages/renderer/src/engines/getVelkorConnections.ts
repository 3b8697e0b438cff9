import type { ProviderContainerConnectionInfo } from '@velkor-desktop/core-api/provider-connection-info';
import type { ProviderInfo } from '@velkor-desktop/core-api/provider-info';
import { getStartedConnections } from './getStartedConnections.ts';

/** The connections to the engines that run and have pods. */
export function getVelkorConnections(providers: readonly ProviderInfo[]): ProviderContainerConnectionInfo[] {
  return getStartedConnections(providers).filter(({ type }) => type === 'velkor');
}
