/*
 * Turns the health of a context into a name, a tip and a colour of the theme, where being offline
 * wins over `reachable`.
 */
import type { ContextHealth } from '@velkor-desktop/core-api/kubernetes-monitoring';

interface HealthDescription {
  name: string;
  tip: string;
  /** A colour of the theme. */
  color: string;
}

export function describeHealth({
  offline,
  reachable,
  errorMessage,
}: Pick<ContextHealth, 'offline' | 'reachable' | 'errorMessage'>): HealthDescription {
  // With the error `timeout` the tip ends in `out of sync: timeout`. The filter drops a missing
  // error, so no colon is left dangling.
  if (offline) {
    return {
      name: 'Connection lost',
      tip: ['connection lost, resources may be out of sync', errorMessage].filter(Boolean).join(': '),
      color: '--kx-status-paused',
    };
  }
  return reachable
    ? { name: 'Connected', tip: '', color: '--kx-status-connected' }
    : {
        name: 'Cluster not reachable',
        tip: errorMessage ?? 'health check not responding',
        color: '--kx-status-disconnected',
      };
}
