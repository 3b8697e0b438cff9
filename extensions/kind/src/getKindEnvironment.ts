import { type ContainerProviderConnection, configuration } from '@velkor-desktop/api';
import { toDockerHost } from '@velkor-desktop/system/toDockerHost';

/**
 * For `kind` to use engines of the type, and of these the given one. It finds engines through their own command-line tools,
 * which would otherwise ask their default one: there may be none, or one that has another cluster of the name to delete.
 */
export function getKindEnvironment(
  engineType: string,
  engine?: ContainerProviderConnection,
): Record<string, string> {
  return {
    ...(engineType === 'velkor' && { KIND_EXPERIMENTAL_PROVIDER: 'velkor' }),
    ...(engineType === 'velkor' && engine?.vmType && { CONTAINER_CONNECTION: getMachineConnection(engine) }),
    ...(engineType === 'docker' && engine && { DOCKER_HOST: toDockerHost(engine.endpoint.socketPath) }),
    // A sandboxed application would otherwise look where the system does by default.
    PATH: process.env.PATH ?? '',
  };
}

/** A machine has two connections: the second leads to the engine that has the rights of `root`. */
function getMachineConnection(engine: ContainerProviderConnection): string {
  const isRootful = configuration.getConfiguration('velkor', engine).get('machine.rootful', false);
  return isRootful ? `${engine.name}-root` : engine.name;
}
