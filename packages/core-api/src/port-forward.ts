import type { WorkloadKind } from './index.ts';

/** Makes a port of a workload reachable on this machine. */
export interface ForwardConfig {
  id: string;
  name: string;
  namespace: string;
  kind: WorkloadKind;
  forward: PortMapping;
  /** Why the last connection got no answer. */
  error?: string;
}

export interface PortMapping {
  localPort: number;
  remotePort: number;
}
