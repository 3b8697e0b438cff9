import type { TypedEngineOrigin } from '@velkor-desktop/core-api/engine-info';
import type { ActionTraces } from '../stores/ActionTraces.ts';

/** An engine's network as every screen shows it. */
export interface NetworkInfoUI extends TypedEngineOrigin, ActionTraces {
  id: string;
  shortId: string;
  name: string;
  driver: string;
  created: string;
  selected?: boolean;
  /** Whether a container uses it, or what an action is about to make of the network. */
  status: string;
  containers: NetworkContainer[];
  ipv6_enabled: boolean;
  labels: Record<string, string>;
  options: Record<string, string>;
  subnets?: string[];
}

export interface NetworkContainer {
  id: string;
  name: string;
}
