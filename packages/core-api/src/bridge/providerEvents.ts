import type { SystemOverviewInfo } from '../system-overview-info.ts';

export interface ProviderEvents {
  'provider-create': [internalId: string];
  'provider-delete': [providerId: string];
  /** A connection, installation or update came, went, or changed its state. */
  'provider-change': [nothing: Record<string, never>];
  'provider:update-status': [providerName: string];
  'provider:update-version': [];
  'provider:update-warnings': [providerId: string];

  'provider-container-connection-update-status': [];
  'provider-register-kubernetes-connection': [connection: { name: string }];
  'provider-unregister-kubernetes-connection': [connection: { name: string }];
  'provider-register-vm-connection': [connection: { name: string }];
  'provider-unregister-vm-connection': [connection: { name: string }];

  'dashboard:system-overview-status': [overview: SystemOverviewInfo];
  'enhanced-dashboard-enabled': [enabled: boolean];
}
