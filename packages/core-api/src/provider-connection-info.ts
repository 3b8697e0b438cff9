import type { ContainerConnectionRef, EngineType } from './engine-info.ts';

export type ProviderConnectionStatus = 'started' | 'stopped' | 'starting' | 'stopping' | 'unknown';

interface ConnectionInfo {
  name: string;
  status: ProviderConnectionStatus;
  error?: string;
  /** Absent when the connection has no lifecycle. */
  lifecycleMethods?: ('delete' | 'start' | 'stop' | 'edit')[];
  canStart: boolean;
  canStop: boolean;
  canEdit: boolean;
  canDelete: boolean;
}

/** The connection to a container engine. */
export interface ProviderContainerConnectionInfo extends ConnectionInfo, ContainerConnectionRef {
  connectionType: 'container';
  /** Another one once the extension has connected anew, as to another engine at the same address. */
  registrationId: string;
  displayName: string;
  type: EngineType;
  shellAccess: boolean;
  /** The kind of virtual machine that the engine runs in. */
  vmType?: { id: string; name: string };
}

/** The connection to a Kubernetes cluster. */
export interface ProviderKubernetesConnectionInfo extends ConnectionInfo {
  connectionType: 'kubernetes';
  endpoint: { apiURL: string };
}

/** The connection to a virtual machine without an engine of its own. */
export interface ProviderVmConnectionInfo extends ConnectionInfo {
  connectionType: 'vm';
  shellAccess?: boolean;
}

export type ProviderConnectionInfo =
  ProviderContainerConnectionInfo | ProviderKubernetesConnectionInfo | ProviderVmConnectionInfo;

/** The values of a connection's form by the ids of its settings, which the provider's extension declares. */
export type ConnectionParameters = Record<string, unknown>;

/** What a provider says to the values of a form. */
export interface AuditResult {
  records: AuditRecord[];
}

export interface AuditRecord {
  /** With an error the form can't be sent. */
  type: 'info' | 'warning' | 'error';
  record: string;
}

export interface ProviderConnectionShellDimensions {
  rows: number;
  cols: number;
}
