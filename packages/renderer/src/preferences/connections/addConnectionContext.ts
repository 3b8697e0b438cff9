import type { ContextValues } from '@velkor-desktop/core-api/context-values';
import type { ProviderConnectionInfo } from '@velkor-desktop/core-api/provider-connection-info';

/** Lets the when-clauses of menus and settings ask for the connection that they are shown for. */
export function addConnectionContext(
  context: ContextValues,
  connection: ProviderConnectionInfo,
): ContextValues {
  const values = context.clone();
  values.setValue('selectedProviderConnectionName', connection.name);
  values.setValue('selectedProviderConnectionType', 'type' in connection ? connection.type : undefined);
  values.setValue('selectedProviderConnectionStatus', connection.status);
  return values;
}
