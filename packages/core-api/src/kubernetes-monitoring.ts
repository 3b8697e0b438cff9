import type { KubernetesObject, V1ResourceAttributes } from '@kubernetes/client-node';

export interface ContextHealth {
  contextName: string;
  checking: boolean;
  reachable: boolean;
  /** The watch of some resource is interrupted. */
  offline: boolean;
  errorMessage?: string;
  /** What the program that logs the user in says while it waits: perhaps a code to enter somewhere. */
  loginPrompt?: string;
}

/** Whether the context's user may watch a resource. */
export interface ContextPermission {
  contextName: string;
  resourceName: string;
  /** What the cluster was asked. */
  attrs: V1ResourceAttributes;
  permitted: boolean;
  reason?: string;
}

export interface ResourceCount {
  contextName: string;
  resourceName: string;
  count: number;
}

/** The objects of one resource that are known in a context. */
export interface ContextResources {
  contextName: string;
  items: KubernetesObject[];
}

/** Whether a context is being looked at. */
export interface CheckingState {
  state: 'waiting' | 'checking';
}

/** How a context is, while `kubernetes.statesExperimental` is off. */
export interface ContextGeneralState {
  checking?: CheckingState;
  error?: string;
  reachable: boolean;
  /** How many there are; none while the context can't be reached. */
  resources: { pods: number; deployments: number };
}

/** What has changed among the objects of one resource since the last time, or since there were none. */
export interface ResourceChanges {
  /** With this, all objects have been told. */
  complete: boolean;
  /** The objects as a list in JSON: thousands of them reach the page much faster as one text. */
  changed: string;
  /** The uids of those that are gone. */
  removed: readonly string[];
}

export interface KubernetesTroubleshootingInformation {
  healthCheckers: Pick<ContextHealth, 'contextName' | 'checking' | 'reachable'>[];
  permissionCheckers: ContextPermission[];
  informers: { contextName: string; resourceName: string; isOffline: boolean; objectsCount?: number }[];
}
