/*
 * Builds the purposes that a connection form is opened with: the scope that its settings come
 * from, and the call on `window` that sends them. Creation offers a purpose for each kind that the
 * provider can create. Editing binds the existing connection into the call instead, so that both
 * sorts of purpose have a `run` of the form's own choosing of arguments.
 */
import type { ProviderConnectionInfo } from '@velkor-desktop/core-api/provider-connection-info';
import type { ProviderInfo } from '@velkor-desktop/core-api/provider-info';
import { connectionScopes } from '../connections/connectionScopes.ts';
import type { ConnectionFormPurpose } from '../operations/ConnectionOperation.svelte.ts';

const kinds = ['container', 'kubernetes', 'vm'] as const;

/** A form for each kind. */
export function listCreationPurposes(provider: ProviderInfo): ConnectionFormPurpose[] {
  const purposes = {
    container: {
      propertyScope: 'ContainerProviderConnectionFactory',
      run: window.createContainerProviderConnection,
    },
    kubernetes: {
      propertyScope: 'KubernetesProviderConnectionFactory',
      run: window.createKubernetesProviderConnection,
    },
    vm: { propertyScope: 'VmProviderConnectionFactory', run: window.createVmProviderConnection },
  } as const;
  // The order of `kinds` is kept. A provider with only `vmProviderConnectionCreation` set yields a
  // single purpose, one with none of the flags an empty list.
  return kinds
    .filter(kind => provider[`${kind}ProviderConnectionCreation`])
    .map(kind => ({ provider, ...purposes[kind] }));
}

/** A form that changes what there is. */
export function getEditPurpose(
  provider: ProviderInfo,
  connection: ProviderConnectionInfo,
): ConnectionFormPurpose {
  return {
    provider,
    connection,
    propertyScope: connectionScopes[connection.connectionType],
    run: (internalId, ...operation) =>
      window.editProviderConnectionLifecycle(internalId, connection, ...operation),
  };
}
