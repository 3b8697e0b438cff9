import type { ApiSender } from '@velkor-desktop/core-api/api-sender';
import type { ClusterClients } from '../client/ClusterClients.ts';
import type { ContextsMonitor } from './ContextsMonitor.ts';

export interface MonitorServices {
  readonly clients: ClusterClients;
  readonly apiSender: ApiSender;
  /** The group of the API in which clusters with the Harvik platform have routes. */
  readonly routesGroup: string;
}

/** Creates the monitor of the newer generation, or of the one before. */
export function createContextsMonitor(
  _isExperimental: boolean,
  _services: MonitorServices,
): ContextsMonitor | undefined {
  return undefined;
}
