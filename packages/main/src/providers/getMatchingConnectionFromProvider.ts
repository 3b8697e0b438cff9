import type { ProviderConnection } from '@velkor-desktop/api';
import type { ProviderConnectionInfo } from '@velkor-desktop/core-api/provider-connection-info';
import type { RegisteredProvider } from './RegisteredProvider.ts';

/** A connection as the page or an extension names it. */
export type ConnectionRef = ProviderConnectionInfo | ProviderConnection;

/** Finds the connection that the provider's extension has registered. */
export function getMatchingConnectionFromProvider(
  provider: RegisteredProvider,
  wanted: ConnectionRef,
): ProviderConnection {
  const { internalId } = provider;
  const found = candidatesFor(provider, wanted).find(
    connection => connection.name === wanted.name && addressOf(connection) === addressOf(wanted),
  );
  if (found) return found;
  const type = 'connectionType' in wanted ? wanted.connectionType : 'container';
  throw new Error(`no ${type === 'vm' ? 'VM' : type} connection matching provider id ${internalId}`);
}

function candidatesFor(provider: RegisteredProvider, wanted: ConnectionRef): ProviderConnection[] {
  if (!('connectionType' in wanted)) {
    if (wanted.endpoint && 'socketPath' in wanted.endpoint) return provider.containerConnections;
    throw new Error(`Unable to determine connection type for provider ${provider.internalId}`);
  }
  switch (wanted.connectionType) {
    case 'container':
      return provider.containerConnections;
    case 'kubernetes':
      return provider.kubernetesConnections;
    case 'vm':
      return provider.vmConnections;
    default:
      throw new Error(`Unknown connection type: ${JSON.stringify(wanted)}`);
  }
}

function addressOf(connection: ConnectionRef): string | undefined {
  if (!('endpoint' in connection) || !connection.endpoint) return undefined;
  const { endpoint } = connection;
  return 'socketPath' in endpoint ? endpoint.socketPath : endpoint.apiURL;
}
