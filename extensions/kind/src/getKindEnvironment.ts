import type { ContainerProviderConnection } from '@velkor-desktop/api';
import { toDockerHost } from '@velkor-desktop/system/toDockerHost';

/**
 * For `kind` to use engines of the type, and of these the given one. It finds Docker engines through the Docker CLI, which
 * would otherwise ask the one of its own context: there may be none, or one that has no such cluster to delete.
 */
export function getKindEnvironment(
  engineType: string,
  engine?: ContainerProviderConnection,
): Record<string, string> {
  return {
    ...(engineType === 'velkor' && { KIND_EXPERIMENTAL_PROVIDER: 'velkor' }),
    ...(engineType === 'docker' && engine && { DOCKER_HOST: toDockerHost(engine.endpoint.socketPath) }),
    // A sandboxed application would otherwise look where the system does by default.
    PATH: process.env.PATH ?? '',
  };
}
