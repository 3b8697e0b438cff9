/*
 * Turns the container connections of all providers into one notice about applied proxy settings, a
 * warning as soon as a connection that isn't stopped calls for a restart.
 */
import type { ProviderInfo } from '@velkor-desktop/core-api/provider-info';

const MACHINE_RESTART =
  'You might need to restart the Velkor machine for the changes to take effect. Running containers without a restart policy will need to be restarted manually after the machine restart.';
const CONTAINER_RESTART = 'Running containers will need to be restarted to pick up the new proxy settings.';

/** Says what the user has still to do for the new proxies to count everywhere. */
export function describeProxyUpdate(providers: readonly ProviderInfo[]): {
  type: 'info' | 'warning';
  message: string;
} {
  // Any status but `stopped` counts, not just a started one.
  const running = providers
    .flatMap(({ containerConnections }) => containerConnections)
    .filter(({ status }) => status !== 'stopped');
  // Connections with and without a `vmType` together give both sentences, the machine's first;
  // with none left, the type stays `info`.
  const advice = [
    running.some(({ vmType }) => vmType) && MACHINE_RESTART,
    running.some(({ vmType }) => !vmType) && CONTAINER_RESTART,
  ].filter(Boolean);
  return {
    type: advice.length > 0 ? 'warning' : 'info',
    message: ['Proxy settings have been applied.', ...advice].join(' '),
  };
}
