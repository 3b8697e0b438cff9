/*
 * Turns the status of a connection into a health, gives each health its colours, and picks the
 * name under which a connection is shown.
 */
import { HEALTH_MONITOR_STATUS, type HealthMonitorStatus } from '@velkor-desktop/core-api';
import type { ProviderConnectionInfo } from '@velkor-desktop/core-api/provider-connection-info';

const { HEALTHY, STABLE, PROGRESSING, CRITICAL } = HEALTH_MONITOR_STATUS;

/** The end of the names of a health's colours: for its text and, with `-bg`, for what is behind it. */
export const systemHealthStatuses: Readonly<Record<HealthMonitorStatus, { color: string; dot: string }>> = {
  healthy: { color: 'status-running', dot: 'status-running' },
  stable: { color: 'status-stopped', dot: 'content-divider' },
  progressing: { color: 'status-starting', dot: 'status-starting' },
  critical: { color: 'status-terminated', dot: 'status-terminated' },
};

const HEALTHS = new Map<string, HealthMonitorStatus>([
  ['started', HEALTHY],
  ['starting', PROGRESSING],
  ['stopping', PROGRESSING],
]);

/**
 * An error outweighs the status, so 'started' with an error is critical. A status outside the map,
 * such as 'stopped' or 'unknown', counts as stable.
 */
export function connectionHealth({
  status,
  error,
}: Pick<ProviderConnectionInfo, 'status' | 'error'>): HealthMonitorStatus {
  return error ? CRITICAL : (HEALTHS.get(status) ?? STABLE);
}

export function connectionLabel(connection: ProviderConnectionInfo): string {
  // `||` rather than `??`, so that an empty display name also falls back to the name.
  return (connection.connectionType === 'container' && connection.displayName) || connection.name;
}
