import { NavigationPage, type NavigationRequest } from '@velkor-desktop/core-api';
import type { ProviderConnectionInfo } from '@velkor-desktop/core-api/provider-connection-info';
import { handleNavigation } from '../../navigation/handleNavigation.ts';

/** Shows the connection's page or, without a connection, the page of all. */
export function openConnection(provider: string, connection?: ProviderConnectionInfo): void {
  handleNavigation(connection ? pageOf(provider, connection) : { page: NavigationPage.RESOURCES });
}

function pageOf(provider: string, connection: ProviderConnectionInfo): NavigationRequest {
  const { name } = connection;
  switch (connection.connectionType) {
    case 'container': {
      const { socketPath } = connection.endpoint;
      return { page: NavigationPage.CONTAINER_CONNECTION, parameters: { provider, name, socketPath } };
    }
    case 'kubernetes': {
      const { apiURL } = connection.endpoint;
      return { page: NavigationPage.KUBERNETES_CONNECTION, parameters: { provider, apiURL } };
    }
    case 'vm':
      return { page: NavigationPage.VM_CONNECTION, parameters: { provider, name } };
  }
}
