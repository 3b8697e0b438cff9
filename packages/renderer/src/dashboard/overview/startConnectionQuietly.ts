import type { ProviderContainerConnectionInfo } from '@velkor-desktop/core-api/provider-connection-info';

/** Starts the connection where nothing shows the log of that. */
export async function startConnectionQuietly(
  providerInternalId: string,
  connection: ProviderContainerConnectionInfo,
): Promise<void> {
  await window.startProviderConnectionLifecycle(providerInternalId, connection, '', () => {});
}
