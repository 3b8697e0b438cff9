import type { EngineType, ProviderConnectionStatus } from '@velkor-desktop/api';

/** A cluster whose nodes are containers of an engine. */
export interface KindCluster {
  name: string;
  status: ProviderConnectionStatus;
  /** On which this machine reaches the cluster's API; 0 when it can't. */
  apiPort: number;
  engineType: EngineType;
  engineId: string;
  engineName: string;
  /** The ids of the containers, that of the control plane first. */
  nodes: string[];
}
