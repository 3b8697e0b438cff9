import type { ContainerProviderConnection } from '@velkor-desktop/api';
import { toDockerHost } from '@velkor-desktop/system/toDockerHost';

/**
 * For `kind` to use this engine. It goes through Docker's own tool, which would otherwise ask its default one: there may be
 * none, or one that has another cluster of the name to delete.
 */
export function getKindEnvironment({ type, endpoint }: ContainerProviderConnection): Record<string, string> {
  return {
    ...(type === 'velkor' && { KIND_EXPERIMENTAL_PROVIDER: 'velkor' }),
    DOCKER_HOST: toDockerHost(endpoint.socketPath),
    // A sandboxed application would otherwise look where the system does by default.
    PATH: process.env.PATH ?? '',
  };
}
