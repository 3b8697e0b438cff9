import type { IconSource } from './icon-source.ts';
import type {
  ProviderContainerConnectionInfo,
  ProviderKubernetesConnectionInfo,
  ProviderVmConnectionInfo,
} from './provider-connection-info.ts';

export type ProviderStatus =
  | 'not-installed'
  | 'installed'
  | 'configuring'
  | 'configured'
  | 'ready'
  | 'started'
  | 'starting'
  | 'stopping'
  | 'stopped'
  | 'error'
  | 'unknown';

/** A provider of container engines, Kubernetes clusters or virtual machines, as the page shows it. */
export interface ProviderInfo {
  /** The id that its extension chose. */
  id: string;
  /** The id that requests name it by; never given twice. */
  internalId: string;
  extensionId: string;
  name: string;
  status: ProviderStatus;
  version?: string;
  links: ProviderLink[];
  images: ProviderImages;
  detectionChecks: ProviderDetectionCheck[];
  warnings: ProviderWarning[];
  /** Shown while the provider has no connection. */
  emptyConnectionMarkdownDescription?: string;

  containerConnections: ProviderContainerConnectionInfo[];
  kubernetesConnections: ProviderKubernetesConnectionInfo[];
  vmConnections: ProviderVmConnectionInfo[];

  containerProviderConnectionCreation: boolean;
  kubernetesProviderConnectionCreation: boolean;
  vmProviderConnectionCreation: boolean;
  containerProviderConnectionInitialization: boolean;
  kubernetesProviderConnectionInitialization: boolean;
  vmProviderConnectionInitialization: boolean;
  containerProviderConnectionCreationDisplayName?: string;
  kubernetesProviderConnectionCreationDisplayName?: string;
  vmProviderConnectionCreationDisplayName?: string;
  containerProviderConnectionCreationButtonTitle?: string;
  kubernetesProviderConnectionCreationButtonTitle?: string;
  vmProviderConnectionCreationButtonTitle?: string;

  installationSupport: boolean;
  cleanupSupport: boolean;
  /** The update that the provider offers. */
  updateInfo?: { version: string };
  lifecycleMethods?: ('start' | 'stop')[];
  canStart: boolean;
  canStop: boolean;
}

export interface ProviderLink {
  title: string;
  url: string;
  group?: string;
}

export interface ProviderImages {
  icon?: IconSource | { fontId: string };
  logo?: IconSource;
}

/** Something that was looked for, and whether it is there. */
export interface ProviderDetectionCheck {
  name: string;
  status: boolean;
  details?: string;
}

export interface ProviderWarning {
  name: string;
  details?: string;
}
