import { NavigationPage } from '@velkor-desktop/core-api';
import type { ProviderConnectionInfo } from '@velkor-desktop/core-api/provider-connection-info';
import { requestForConnection } from '@velkor-desktop/core-api/requestForConnection';
import { handleNavigation } from '../../navigation/handleNavigation.ts';

/** Shows the connection's page or, without a connection, the page of all. */
export function openConnection(provider: string, connection?: ProviderConnectionInfo): void {
  const request = connection && requestForConnection(provider, connection);
  handleNavigation(request ?? { page: NavigationPage.RESOURCES });
}
