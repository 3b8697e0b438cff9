/*
 * Builds full provider and connection records for tests, from defaults that the given fields
 * replace. The merge is shallow, so a nested value such as endpoint has to be given whole.
 */
import type { ProviderContainerConnectionInfo } from '@velkor-desktop/core-api/provider-connection-info';
import type { ProviderInfo } from '@velkor-desktop/core-api/provider-info';

/**
 * A started provider that offers nothing: no connections, and every ability is off. A test turns
 * on just what it is about, and passes a connection in containerConnections if it needs one.
 */
export function providerInfo(fields: Partial<ProviderInfo> = {}): ProviderInfo {
  return {
    id: 'docker',
    internalId: '0',
    extensionId: 'velkor-desktop.docker',
    name: 'Docker',
    status: 'started',
    links: [],
    images: {},
    detectionChecks: [],
    warnings: [],
    containerConnections: [],
    kubernetesConnections: [],
    vmConnections: [],
    containerProviderConnectionCreation: false,
    kubernetesProviderConnectionCreation: false,
    vmProviderConnectionCreation: false,
    containerProviderConnectionInitialization: false,
    kubernetesProviderConnectionInitialization: false,
    vmProviderConnectionInitialization: false,
    installationSupport: false,
    cleanupSupport: false,
    canStart: false,
    canStop: false,
    ...fields,
  };
}

/**
 * Started, but it can't be started, stopped, edited or deleted unless the fields say so.
 */
export function containerConnectionInfo(
  fields: Partial<ProviderContainerConnectionInfo> = {},
): ProviderContainerConnectionInfo {
  return {
    connectionType: 'container',
    registrationId: '0',
    name: 'default',
    displayName: 'Default',
    type: 'docker',
    status: 'started',
    endpoint: { socketPath: '/run/docker.sock' },
    shellAccess: false,
    canStart: false,
    canStop: false,
    canEdit: false,
    canDelete: false,
    ...fields,
  };
}
