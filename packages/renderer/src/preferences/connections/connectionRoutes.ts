/*
 * Builds the addresses of a connection's page and of its edit form. What identifies a connection
 * there depends on its kind: name and socket path for a container engine, the API address for a
 * cluster, the name for a vm. The path of the edit form holds only provider and name, so
 * `getEditRoute` adds the address of the connection's page as a query.
 */
import type { ProviderConnectionInfo } from '@velkor-desktop/core-api/provider-connection-info';
import type { ProviderInfo } from '@velkor-desktop/core-api/provider-info';
import { buildRoute } from '../../navigation/buildRoute.ts';
import { encodeRouteText } from '../../navigation/encodeRouteText.ts';

type Provider = Pick<ProviderInfo, 'internalId'>;
type Tab = 'summary' | 'terminal';

/** The page of a connection. */
export function getConnectionRoute(
  { internalId: provider }: Provider,
  connection: ProviderConnectionInfo,
  tab: Tab = connection.connectionType === 'vm' ? 'terminal' : 'summary',
): string {
  // There is no default: a new kind of connection needs a case of its own here before the function
  // can return a string for it.
  switch (connection.connectionType) {
    case 'container':
      return buildRoute('/preferences/container-connection/view/:provider/:name/:connection/:tab', {
        provider,
        name: encodeRouteText(connection.name),
        connection: encodeRouteText(connection.endpoint.socketPath),
        tab,
      });
    case 'kubernetes':
      return buildRoute('/preferences/kubernetes-connection/:provider/:apiUrlBase64/:tab', {
        provider,
        apiUrlBase64: encodeRouteText(connection.endpoint.apiURL),
        tab,
      });
    case 'vm':
      return buildRoute('/preferences/vm-connection/:provider/:name/:tab', {
        provider,
        name: connection.name,
        tab,
      });
  }
}

/** The form in which a connection of any kind is changed. Its page tells it from others of the same name. */
export function getEditRoute(provider: Provider, connection: ProviderConnectionInfo): string {
  const form = buildRoute('/preferences/container-connection/edit/:provider/:name', {
    provider: provider.internalId,
    name: encodeRouteText(connection.name),
  });
  // `URLSearchParams` escapes the slashes in the page's address, so it remains one value.
  return `${form}?${new URLSearchParams({ page: getConnectionRoute(provider, connection) })}`;
}
