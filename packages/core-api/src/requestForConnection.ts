/*
 * Turns a connection into the request that opens its page: `connectionType` picks the page and
 * narrows the type, so that each case can read its own endpoint.
 */
import { NavigationPage, type NavigationRequest } from './navigation-page.ts';
import type { ProviderConnectionInfo } from './provider-connection-info.ts';

/** Asks for the connection's own page. */
export function requestForConnection(
  provider: string,
  connection: ProviderConnectionInfo,
): NavigationRequest | undefined {
  const { name } = connection;
  // A type without a case here gives undefined, which the return type allows.
  switch (connection.connectionType) {
    case 'container': {
      const { socketPath } = connection.endpoint;
      return { page: NavigationPage.CONTAINER_CONNECTION, parameters: { provider, name, socketPath } };
    }
    // This page takes the API address in place of the name.
    case 'kubernetes': {
      const { apiURL } = connection.endpoint;
      return { page: NavigationPage.KUBERNETES_CONNECTION, parameters: { provider, apiURL } };
    }
    case 'vm':
      return { page: NavigationPage.VM_CONNECTION, parameters: { provider, name } };
  }
}
